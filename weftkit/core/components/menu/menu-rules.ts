/** How a menu and its submenus open and close as one tree. */
import type { MenuApi, MenuOptions, MenuState } from '#weftkit/core/components/menu/menu-types.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { withSource } from '#weftkit/core/foundation/kernel/details.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { holdsFocus } from '#weftkit/core/foundation/popups/focus/focus-entry.ts';
import { takesFocus } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { focusPressedField } from '#weftkit/core/foundation/popups/focus/pressed-field.ts';
import { openerOf } from '#weftkit/core/foundation/popups/opening/opener.ts';
import { enabledTriggers } from '#weftkit/core/foundation/popups/opening/triggers.ts';
import { modalTriple } from '#weftkit/core/foundation/popups/popup/behavior.ts';
import type { PopupRules } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

type Context = Pick<PrimitiveContext<MenuOptions, MenuState>, 'store' | 'options' | 'element'>;

/** What a menu opens from: a button, the item of another menu, or an area. */
export function triggerOf({ store, element }: Context) {
  const key = store.get().trigger ?? undefined;
  return element('trigger', key) ?? element('context-trigger', key);
}

function opensFromArea({ store, element }: Context) {
  const { trigger } = store.get();
  return trigger !== null && !element('trigger', trigger) && !!element('context-trigger', trigger);
}

/** `menu` gives the menu itself, which is made after its popup. */
export function menuRules(context: Context, menu: () => MenuApi): PopupRules {
  const { options } = context;

  return {
    trigger: () => triggerOf(context),
    parent: () => options().parent?.internal.popup.layer(),
    presentation() {
      const { parent, presentation } = options();
      if (parent) return parent.presentation();
      return opensFromArea(context) ? 'popover' : presentation;
    },
    modal() {
      const triple = modalTriple(menu().modalSetting());
      // The menu at the top of the tree has frozen the page for all of them.
      return options().parent ? { ...triple, inertAndLock: false } : triple;
    },
    contains(target, event) {
      const { internal } = menu();
      if (internal.submenus.list().some((submenu) => submenu.treeContains(target))) return true;
      if (event && enabledTriggers(internal).some((el) => el.contains(target))) return true;
      if (!triggerOf(context)?.contains(target)) return false;
      // In an area, only another press of the same kind belongs to the menu.
      return !opensFromArea(context) || (event instanceof MouseEvent && event.button === 2);
    },

    open({ focus = 'first', reason, by, event }, open) {
      const { id, wantFocus } = menu().internal;
      const siblings = options().parent?.internal.submenus;
      if (siblings && !siblings.close('submenu-switch', event, id)) return false;
      wantFocus(focus);
      return open(by ?? (reason === 'trigger-hover' ? 'hover' : openerOf(event)));
    },
    reopen({ focus = 'first' }) {
      const { wantFocus, runPendingFocus } = menu().internal;
      wantFocus(focus);
      runPendingFocus()?.focus({ preventScroll: true });
    },
    close({ reason = 'imperative', event }, close) {
      const { internal, popupElement, focusTriggerItem } = menu();
      const closeSubmenus = () => internal.submenus.close('parent-close', event);
      if (!withSource(changeSource(reason, event), closeSubmenus)) return false;
      const content = popupElement();
      const hadFocus = content && holdsFocus(content);
      if (!close()) return false;
      if (hadFocus && reason === 'parent-close') focusTriggerItem();
      return true;
    },
    dismiss(request) {
      const { reason, event, focus } = request;
      if (reason === 'focus-out' && event?.type === 'focusin') {
        // What leaves a submenu may only go back to its menu.
        if (!options().parent) menu().hide(request);
      } else if (reason === 'focus-out') {
        const root = menu().root();
        const trigger = root.triggerElement();
        // Tab then goes on from there. Of an area, from what the menu was opened at.
        root.internal.popup
          .layer()
          ?.returnTarget((place) => takesFocus(place) && !!trigger?.contains(place))
          ?.focus({ preventScroll: true });
        root.hide({ ...request, focus: false });
      } else {
        const isPress = reason === 'outside-press';
        const closed = menu().hide({ ...request, focus: !isPress && focus });
        if (closed && isPress) focusPressedField(event);
      }
    },
    onEscape: (event) => menu().internal.leave(event),
    onOpenChange(open) {
      const { id, submenus } = menu().internal;
      options().parent?.internal.submenus.note(id, open);
      if (!open) submenus.close('parent-close');
    },
  };
}
