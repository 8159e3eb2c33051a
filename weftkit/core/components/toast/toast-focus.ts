/** Where the focus goes when it comes to the toasts, and when it has to leave them. */
import { itemOf, type ToastContext } from '#weftkit/core/components/toast/toast-state.ts';
import { composedTabbables } from '#weftkit/core/foundation/focus/tab-order.ts';
import { moveFocus, restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { elements } from '#weftkit/core/foundation/kernel/parts.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';

export function createToastFocus(context: Pick<ToastContext, 'store' | 'element' | 'parts'>) {
  /** What had the focus before the toasts. */
  let from: Element | undefined;
  let byShortcut = false;

  const roots = (leaving?: Element) =>
    elements(context, 'root')
      .filter(
        ({ el, key }) => el === leaving || itemOf(context.store.get(), key)?.leaving === false,
      )
      .map(({ el }) => el);

  /** Tells whether the focus could go back. */
  const giveBack = () => {
    if (!(from instanceof HTMLElement) || !from.isConnected) return false;
    restoreFocus(from);
    return composedContains(from, activeElement(from.ownerDocument));
  };
  /** Nowhere, if nothing had the focus before. */
  const sendBack = (focused: HTMLElement) => {
    if (!giveBack()) focused.blur();
  };

  return {
    /** Brings the focus to the newest toast or, from among them, back to where it was. */
    focus() {
      const region = context.element('region');
      if (!region) return false;
      const focused = activeElement(region.ownerDocument);
      if (focused instanceof HTMLElement && composedContains(region, focused)) {
        sendBack(focused);
        return true;
      }
      const newest = roots()[0];
      if (!newest) return false;
      // The body stands for no focus at all, and can't take it back.
      from = focused && focused !== region.ownerDocument.body ? focused : undefined;
      byShortcut = true;
      moveFocus(newest);
      return true;
    },
    entered(before: HTMLElement | undefined) {
      // A window that gets the focus back doesn't tell what had it before the toasts.
      if (before) from = before;
    },
    left() {
      byShortcut = false;
    },
    /** Who came by the shortcut leaves by Tab to where they were, not to what lies behind the toasts. */
    keydown(event: KeyboardEvent, region: HTMLElement) {
      if (event.key !== 'Tab' || !byShortcut) return;
      const last = composedTabbables(region).at(event.shiftKey ? 0 : -1);
      if (last === activeElement(region.ownerDocument) && giveBack()) event.preventDefault();
    },
    /** Takes the focus out of a toast that closes. */
    leave(root: HTMLElement) {
      const focused = activeElement(root.ownerDocument);
      if (!(focused instanceof HTMLElement) || !composedContains(root, focused)) return;
      const all = roots(root);
      const place = all.indexOf(root);
      const next = all[place + 1] ?? all[place - 1];
      if (next) moveFocus(next);
      else sendBack(focused);
    },
  };
}
