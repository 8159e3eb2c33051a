/*
 * Builds the api of one menu out of a popup and the pieces that add focus, hover, keys, presses
 * and pending actions. Hover, keys and presses share one `base` object, which is the popup's
 * `internal` with more assigned to it, and what they return is assigned to that same object again.
 * A menu whose options have a `parent` is a submenu: it asks upward through `root`, so that the
 * actions and the closing after a choice are the root's.
 */
import { announcePending } from '#weftkit/core/components/button/action.ts';
import { createMenuActions } from '#weftkit/core/components/menu/menu-actions.ts';
import { createMenuFocus } from '#weftkit/core/components/menu/menu-focus.ts';
import { createMenuHover } from '#weftkit/core/components/menu/menu-hover.ts';
import { createMenuKeyboard } from '#weftkit/core/components/menu/menu-keyboard.ts';
import { createMenuPress } from '#weftkit/core/components/menu/menu-press.ts';
import { menuRules, triggerOf } from '#weftkit/core/components/menu/menu-rules.ts';
import type {
  MenuApi,
  MenuBase,
  MenuOptions,
  MenuState,
} from '#weftkit/core/components/menu/menu-types.ts';
import { createMenuValues } from '#weftkit/core/components/menu/menu-values.ts';
import { createSubmenus, joinParent } from '#weftkit/core/components/menu/submenus.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { contentAnchor } from '#weftkit/core/foundation/popups/display/popup-placement.ts';
import { sheetModal } from '#weftkit/core/foundation/popups/display/presentation.ts';
import { createPopup } from '#weftkit/core/foundation/popups/popup/popup.ts';
import { menuPreset } from '#weftkit/core/foundation/popups/popup/popup-presets.ts';
import { deriveOpen } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

export function menuApi(context: PrimitiveContext<MenuOptions, MenuState>): MenuApi {
  const { store, options, element } = context;
  const parentMenu = () => options().parent;
  const popup = createPopup(context, {
    preset: menuPreset,
    behavior: { blur: parentMenu() ? 'never' : 'always' },
    // A function, because `api` is declared further down and reading it while the popup is being
    // created would throw.
    rules: () => menuRules(context, () => api),
  });
  const { control } = popup.internal;
  const submenus = createSubmenus(store);
  const popupElement = () => popup.internal.popup.element();
  const triggerElement = () => triggerOf(context);
  const focusTrigger = () => triggerElement()?.focus({ preventScroll: true });

  // Gives highlight and focus back to the item of the parent menu that opened this one. If the
  // trigger isn't registered there, the parent's highlight becomes null and its popup element
  // takes the focus. Without a parent nothing happens.
  function focusTriggerItem() {
    const parent = parentMenu()?.internal;
    parent?.highlight(parent.entryOf(triggerElement())?.key ?? null);
  }

  // Asks the submenus in turn, each of which asks its own, so a target two levels down counts as
  // inside too.
  function treeContains(target: Node): boolean {
    const content = popupElement() ?? element('content');
    const isInside = content !== undefined && composedContains(content, target);
    return isInside || submenus.list().some((submenu) => submenu.treeContains(target));
  }

  const focus = createMenuFocus(store, submenus, popupElement);
  const base: MenuBase = Object.assign(popup.internal, focus, {
    store,
    options,
    submenus,
    // Looks among the menu's own items first, then down through the submenus, since a press that
    // began on this menu's trigger may end on an item of a submenu.
    findEntry: (item: Element) =>
      focus.entryOf(item) ??
      submenus
        .list()
        .map(({ internal }) => internal.findEntry(item))
        .find((entry) => entry !== undefined),
    leave(event: KeyboardEvent) {
      const isSubmenu = parentMenu() !== undefined;
      // A submenu keeps `hide` from moving the focus, because the trigger item takes it on the
      // next line, and only if the menu did close.
      const closed = control.hide({ reason: 'escape-key', event, focus: !isSubmenu });
      if (closed && isSubmenu) focusTriggerItem();
    },
  });

  const api: MenuApi = {
    ...popup,
    ...createMenuValues(context, () => api.root()),
    ...createMenuActions(store),
    show: control.show,
    hide: control.hide,
    focus: focusTrigger,
    focusTrigger,
    triggerElement,
    parentMenu,
    // Climbs until a menu has no parent. That one answers with itself.
    root: () => parentMenu()?.root() ?? api,
    popupElement,
    itemProps: context.props,
    focusTriggerItem,
    treeContains,
    isMounted: () => store.get().mounted,
    presentation: () => store.get().presentation,
    modalSetting: () =>
      parentMenu()?.modalSetting() ??
      sheetModal(store.get().presentation, options().modal, 'pointer'),
    anchor: (content, setting) =>
      control.anchor() ?? contentAnchor(content, setting, triggerElement),
    runAction: (value, event) => options().onAction?.(value, { event }),
    // Both steps go to the root: its `onAction` hears of an item chosen in a submenu, and it is
    // the root that is hidden. Without a value nothing is reported, but the menu is still asked to
    // close.
    action(value, event) {
      const root = api.root();
      if (value !== undefined) root.runAction(value, event);
      root.hide({ reason: 'item-press', event, focus: 'unless-moved' });
    },
    internal: Object.assign(
      base,
      createMenuHover(base),
      createMenuKeyboard(base),
      createMenuPress(base, treeContains),
    ),
  };

  joinParent(context, api);
  deriveOpen(context, ['highlighted'], (open, { highlighted }) => ({
    highlighted: open ? highlighted : null,
  }));
  context.onOptions(() => popup.internal.popup.updateModal());
  // Reads the options of the root, as `runAction` does, while the pending keys are those of this
  // menu's own store.
  announcePending(
    { ...context, options: () => api.root().internal.options() },
    () => store.get().pending.length > 0,
  );
  return api;
}
