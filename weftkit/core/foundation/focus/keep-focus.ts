import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

/**
 * Gives the focus back to an element that is drawn anew, and loses it by that. Focus that went
 * elsewhere stays there.
 */
export function keepFocus(target: () => HTMLElement | undefined) {
  const restore = () => {
    const element = target();
    if (element && isLost(activeElement(element.ownerDocument), element)) {
      element.focus({ preventScroll: true });
      element.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    }
  };
  queueMicrotask(restore);
  // Some owners draw only after this task.
  setTimeout(restore);
}

const isLost = (focused: Element | null, target: Element) =>
  !focused?.isConnected ||
  focused === focused.ownerDocument.body ||
  focused.matches(':disabled') ||
  focused.closest('[inert]') !== null ||
  (focused !== target && focused.contains(target));
