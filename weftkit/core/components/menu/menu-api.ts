/**
 * What a menu does beyond other popups: its items take the focus, and its submenus open and close with
 * it as one tree.
 */
import { announcePending } from '#weftkit/core/components/button/action.ts';
import { createMenuActions } from '#weftkit/core/components/menu/menu-actions.ts';
import { createMenuEntries } from '#weftkit/core/components/menu/menu-entries.ts';
import { createMenuHover } from '#weftkit/core/components/menu/menu-hover.ts';
import { createMenuKeyboard } from '#weftkit/core/components/menu/menu-keyboard.ts';
import { createMenuPress } from '#weftkit/core/components/menu/menu-press.ts';
import type {
  MenuApi,
  MenuBase,
  MenuEntry,
  MenuOptions,
  MenuState,
} from '#weftkit/core/components/menu/menu-types.ts';
import { createMenuValues } from '#weftkit/core/components/menu/menu-values.ts';
import { createSubmenus, joinParent } from '#weftkit/core/components/menu/submenus.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { modalTriple } from '#weftkit/core/foundation/popups/behavior.ts';
import { holdsFocus } from '#weftkit/core/foundation/popups/focus-entry.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus-state.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opener.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup.ts';
import { contentAnchor } from '#weftkit/core/foundation/popups/popup-placement.ts';
import { menuPreset } from '#weftkit/core/foundation/popups/popup-presets.ts';
import { deriveOpen } from '#weftkit/core/foundation/popups/popup-state.ts';
import type { PopupRules } from '#weftkit/core/foundation/popups/popup-types.ts';
import { sheetModal } from '#weftkit/core/foundation/popups/presentation.ts';
import { enabledTriggers } from '#weftkit/core/foundation/popups/triggers.ts';

export function menuApi(context: PrimitiveContext<MenuOptions, MenuState>): MenuApi {
  const { id, store, options, element } = context;
  const parentMenu = () => options().parent;
  const submenus = createSubmenus(store);
  const actions = createMenuActions(store);
  /** What the next opening focuses. */
  let pendingFocus = 'none';

  /** An area that a right press opens the menu in, and everything in it stays usable. */
  const isContext = () => {
    const { trigger } = store.get();
    return (
      trigger !== null && !element('trigger', trigger) && !!element('context-trigger', trigger)
    );
  };
  const triggerElement = () => {
    const key = store.get().trigger ?? undefined;
    return element('trigger', key) ?? element('context-trigger', key);
  };
  const modalSetting = () =>
    parentMenu()?.modalSetting() ??
    sheetModal(store.get().presentation, options().modal, 'pointer');

  const rules: PopupRules = {
    trigger: triggerElement,
    parent: () => parentMenu()?.internal.popup.layer(),
    presentation() {
      const parent = parentMenu();
      if (parent) return parent.presentation();
      return isContext() ? 'popover' : options().presentation;
    },
    modal() {
      const triple = modalTriple(modalSetting());
      return parentMenu() ? { ...triple, inertAndLock: false } : triple;
    },
    contains(target, event) {
      if (submenus.list().some((submenu) => submenu.treeContains(target))) return true;
      if (event && enabledTriggers(popup.internal).some((el) => el.contains(target))) return true;
      if (!triggerElement()?.contains(target)) return false;
      return !isContext() || (event instanceof MouseEvent && event.button === 2);
    },

    open({ focus = 'first', reason, by, event }, open) {
      const siblings = parentMenu()?.internal.submenus;
      if (siblings && !siblings.close('submenu-switch', event, id)) return false;
      pendingFocus = focus;
      return open(by ?? (reason === 'trigger-hover' ? 'hover' : openerOf(event)));
    },
    reopen({ focus = 'first' }) {
      pendingFocus = focus;
      runPendingFocus()?.focus({ preventScroll: true });
    },
    close({ reason = 'imperative', event }, close) {
      const closesSubmenus = () => submenus.close('parent-close', event);
      if (!withSource(changeSource(reason, event), closesSubmenus)) return false;
      const content = popupElement();
      const hadFocus = content && holdsFocus(content);
      if (!close()) return false;
      if (hadFocus && reason === 'parent-close') focusTriggerItem();
      return true;
    },
    dismiss(request) {
      if (request.reason === 'focus-out') {
        const root = api.root();
        // Tab then goes on from there.
        root.focusTrigger();
        root.hide({ ...request, focus: false });
      } else {
        const returns = request.reason !== 'outside-press' && request.focus === true;
        control.hide({ ...request, focus: returns });
      }
    },
    onEscape: leave,
    onOpenChange(open) {
      parentMenu()?.internal.submenus.note(id, open);
      if (open) return;
      actions.noteClose();
      hover.cancelHoverOpen();
      hover.safeArea.stop();
      submenus.close('parent-close');
      store.set({ highlighted: null });
    },
  };

  const popup = createPopup(context, {
    preset: menuPreset,
    behavior: { blur: parentMenu() ? 'never' : 'always' },
    rules: () => rules,
  });
  const { control } = popup.internal;
  const popupElement = () => popup.internal.popup.element();
  const entries = createMenuEntries(store);

  function highlight(
    key: string | null,
    { focus = true, scroll = false, event }: Parameters<MenuBase['highlight']>[1] = {},
  ) {
    const entry = entries.entryAt(key);
    const submenu = submenus.open();
    if (submenu && key !== null && entry?.el !== submenu.triggerElement()) {
      if (!submenu.hide({ reason: 'submenu-switch', event, focus: false })) return;
    }
    store.set({ highlighted: key });
    if (!focus) return;
    (entry?.el ?? popupElement())?.focus({ preventScroll: true });
    if (scroll) entry?.el.scrollIntoView({ block: 'nearest' });
  }

  function leave(event: KeyboardEvent) {
    const isSubmenu = parentMenu() !== undefined;
    const closed = control.hide({ reason: 'escape-key', event, focus: !isSubmenu });
    if (closed && isSubmenu) focusTriggerItem();
  }

  function focusTriggerItem() {
    const parent = parentMenu()?.internal;
    parent?.highlight(parent.entryOf(triggerElement())?.key ?? null);
  }

  function runPendingFocus() {
    const focus = pendingFocus;
    pendingFocus = 'none';
    if (focus === 'popup') return popupElement();
    if (focus !== 'none') {
      const entry = entries.entries().at(focus === 'last' ? -1 : 0);
      highlight(entry?.key ?? null, { scroll: true });
    }
    return undefined;
  }

  /** The focused item may leave an open menu, and the keys would go nowhere. */
  function keepFocus(key: string) {
    if (store.get().highlighted !== key || !popupElement()?.isConnected || !focusIsLost()) return;
    highlight(entries.entryAt(key)?.key ?? null);
  }

  function treeContains(target: Node): boolean {
    const content = popupElement() ?? element('content');
    return (
      (!!content && composedContains(content, target)) ||
      submenus.list().some((submenu) => submenu.treeContains(target))
    );
  }

  const base: MenuBase = Object.assign(popup.internal, entries, {
    store,
    options,
    submenus,
    highlight,
    leave,
    register(entry: MenuEntry) {
      const remove = entries.register(entry);
      return () => {
        remove();
        queueMicrotask(() => keepFocus(entry.key));
      };
    },
    findEntry: (item: Element) =>
      entries.entryOf(item) ??
      submenus
        .list()
        .map(({ internal }) => internal.findEntry(item))
        .find((entry) => entry !== undefined),
  });
  const hover = createMenuHover(base);
  const focusTrigger = () => triggerElement()?.focus({ preventScroll: true });

  const api: MenuApi = {
    ...popup,
    ...createMenuValues(context, () => api.root()),
    ...actions,
    show: control.show,
    hide: control.hide,
    focus: focusTrigger,
    focusTrigger,
    triggerElement,
    parentMenu,
    root: () => parentMenu()?.root() ?? api,
    popupElement,
    itemProps: context.props,
    focusTriggerItem,
    treeContains,
    isMounted: () => store.get().mounted,
    presentation: () => store.get().presentation,
    modalSetting,
    anchor: (content, setting) =>
      control.anchor() ?? contentAnchor(content, setting, triggerElement),
    runAction: (value, event) => options().onAction?.(value, { event }),
    action(value, event) {
      const root = api.root();
      if (value !== undefined) root.runAction(value, event);
      root.hide({ reason: 'item-press', event, focus: 'unless-moved' });
    },
    internal: Object.assign(
      base,
      hover,
      createMenuKeyboard(base),
      createMenuPress(base, treeContains),
      { runPendingFocus },
    ),
  };

  joinParent(context, api);
  deriveOpen(context, ['highlighted'], (open, { highlighted }) => ({
    highlighted: open ? highlighted : null,
  }));
  context.onOptions(() => popup.internal.popup.updateModal());
  announcePending(
    { ...context, options: () => api.root().internal.options() },
    () => store.get().pending.length > 0,
  );
  return api;
}
