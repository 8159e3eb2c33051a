/** What a menu opens from: a button of its own, or the item of another menu. */
import {
  buttonElement,
  buttonElementAttrs,
} from '#weftkit/core/components/button/button-element.ts';
import { bindItemShortcuts } from '#weftkit/core/components/menu/menu-actions.ts';
import type { MenuApi, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import {
  bindSubmenuTrigger,
  leaveSubmenuTrigger,
  pressSubmenuTrigger,
  submenuTriggerAttrs,
} from '#weftkit/core/components/menu/submenu-trigger.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import type { BoundPart, SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import { whenIdle } from '#weftkit/core/foundation/kernel/styles.ts';
import { adoptPlatform, keyWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { ariaKeyshortcuts } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import { shortcutPress } from '#weftkit/core/foundation/popups/opening/shortcut-trigger.ts';
import {
  isActiveTrigger,
  popupTriggerAttrs,
} from '#weftkit/core/foundation/popups/popup/popup-attributes.ts';
import type { TriggerProps } from '#weftkit/core/foundation/popups/popup/popup-core.ts';
import { bindTrigger } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import { bindPartShortcut } from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

/**
 * Adds `shortcut` to the common trigger props. It is read only where the trigger belongs to a menu
 * of its own.
 */
type Trigger = BoundPart<
  MenuState,
  MenuApi,
  TriggerProps & { readonly shortcut?: string | undefined }
>;

/**
 * The role, the attributes and the bindings branch on `submenu` in the state, because they may be
 * needed while the menu sleeps. The handlers ask `api.parentMenu()` instead, which is undefined
 * for a menu at the top of its tree.
 */
export const menuTrigger = (slot: SlotMaker<MenuState, MenuApi>) =>
  slot({
    // A native button gets no explicit role, as it has one already. `triggerElements` has no entry
    // for a trigger until `bindMenuTrigger` finds something other than a button, so before that it
    // counts as native.
    role({ submenu, triggerElements }, { key }) {
      if (submenu) return 'menuitem';
      return triggerElements[key] === 'other' ? 'button' : undefined;
    },
    roles: ['menuitem', 'button'],
    focus: 'roving',
    props: {
      id: 'id',
      disabled: 'boolean',
      focusableWhenDisabled: 'boolean',
      payload: 'value',
      shortcut: 'string',
    },
    selects: {
      highlighted: [],
      values: [],
      pending: [],
      error: [],
      openChild: [],
      triggers: [],
      triggerElements: ({ key }) => [key],
    },
    // An open menu may have several triggers, so the key is tested as well as `open`. Otherwise
    // all of them would look pressed at once.
    state: (state, { key, props }) => ({
      open: state.open && isActiveTrigger(state, key),
      disabled: !!props.disabled,
    }),
    attrs(state, { id, key, props }) {
      // For a submenu the function returns early, so an item never gets the button attributes or
      // `aria-keyshortcuts`. Whatever is spread later wins over the shared attributes.
      const shared = popupTriggerAttrs(state, id, 'menu', key);
      if (state.submenu) return { ...shared, ...submenuTriggerAttrs(props) };
      const { disabled, focusableWhenDisabled, shortcut } = props;
      return {
        ...shared,
        ...buttonElementAttrs(state.triggerElements[key] ?? 'button', {
          type: 'button',
          disabled,
          focusable: focusableWhenDisabled,
        }),
        'aria-keyshortcuts': shortcut && ariaKeyshortcuts(shortcut, state.apple),
        'data-disabled': disabled ? '' : undefined,
      };
    },
    on: {
      keydown(event, part) {
        if (!part.api.parentMenu() && !part.props.disabled) openByKey(event, part);
      },
      // Touch is left to the click that follows, which `press` handles, so a finger that starts to
      // scroll on a trigger doesn't open its menu.
      pointerdown(event, { el, key, props, api }) {
        const opens = event.button === 0 && event.pointerType !== 'touch' && !props.disabled;
        if (opens && !api.parentMenu()) api.internal.pointerPress(el, event, key, props.payload);
      },
      pointermove: (event, { el, api }) => api.parentMenu()?.internal.hoverItem(el, event),
      pointerleave: (event, { api }) => leaveSubmenuTrigger(api, event),
    },
    press(part, event) {
      if (part.api.parentMenu()) pressSubmenuTrigger(part, event);
      else if (!part.props.disabled) toggleByClick(event, part);
    },
    asleep: (element, part) =>
      part.store.get().submenu ? undefined : bindMenuTrigger(element, part),
    bind: (element, part) =>
      part.store.get().submenu ? bindSubmenuTrigger(element, part) : bindMenuAwake(element, part),
  });

function openByKey(event: KeyboardEvent, { el, key, props, api }: Trigger) {
  // With these, the key means something else, such as the next channel.
  if (event.altKey || event.ctrlKey || event.metaKey) return;
  // Enter on a native button gives `opens` false and returns below without `preventDefault`, so
  // the browser's click reaches `toggleByClick`. On any other element the same key opens the menu
  // here.
  const presses = event.key === 'Enter' || event.key === ' ';
  // A native button makes a click of the key.
  const opens = event.key === 'ArrowDown' || (presses && buttonElement(el) !== 'button');
  if (!opens && event.key !== 'ArrowUp') return;
  // Arrow keys and the space bar would otherwise scroll the page as well.
  event.preventDefault();
  const focus = opens ? 'first' : 'last';
  api.show({ focus, reason: 'trigger-press', event, trigger: key, payload: props.payload });
}

function toggleByClick(event: MouseEvent, { key, props, api, store }: Trigger) {
  // This has to come first: a click that merely ends a press which already opened the menu would
  // close it again below.
  if (api.internal.consumePressClick(event)) return;
  const { open, trigger } = store.get();
  const request = { reason: 'trigger-press', event, trigger: key, payload: props.payload };
  // With the menu open from trigger "a", a click on "b" hands the menu over to "b", and a click on
  // "a" closes it. If it is open without any trigger, a click closes it too.
  if (open && trigger !== null && trigger !== key) api.internal.control.takeOver(request);
  else if (open) api.hide(request);
  else api.show(request);
}

let isPrepared = false;

/** One menu wakes by itself, so that the first to be opened finds what all of them run on. */
function prepareMenus(part: Trigger) {
  // The flag is shared by the whole module, so only the first trigger to be bound schedules the
  // work.
  if (isPrepared) return;
  isPrepared = true;
  whenIdle(() => part.api);
}

/**
 * Runs for menus that may be asleep, so it takes only `key` and `store` from the part. `part.api`
 * is read inside callbacks, later, because reading it here would wake each menu as soon as its
 * trigger is bound.
 */
function bindMenuTrigger(element: HTMLElement, part: Trigger) {
  const { key, store } = part;
  prepareMenus(part);
  adoptPlatform(store);
  const { triggerElements } = store.get();
  const kind = buttonElement(element);
  // Writes to the store only when the element isn't what the state assumes. A native button
  // without an entry causes no write, and an element that turns back from another kind into a
  // button corrects its old entry.
  if (kind !== (triggerElements[key] ?? 'button')) {
    store.set({ triggerElements: { ...triggerElements, [key]: kind } });
  }
  return joinReleases([
    bindTrigger(store, key),
    keyWhileBound(store, 'triggers', key),
    bindPartShortcut(
      () => part.props.shortcut,
      (event) => shortcutPress(part.api.internal, key, part.props, event),
      { layer: element },
      (listener) => onProps(part, listener),
    ),
  ]);
}

function bindMenuAwake(element: HTMLElement, { key, api, store }: Trigger) {
  /** Another trigger may come in its place. */
  const closeIfLost = () =>
    setTimeout(() => {
      // `closeIfLost` is a release, so it runs when the trigger goes away. The timeout lets a
      // replacement with the same key be bound first, and then `triggerElement()` finds it and the
      // menu stays open.
      const isLost = store.get().trigger === key && !api.triggerElement();
      if (isLost && api.popupElement()) api.hide();
    });
  return joinReleases([bindItemShortcuts(api, element), closeIfLost]);
}
