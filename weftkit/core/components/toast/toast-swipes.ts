/** Which presses on a toast may swipe it away, and how the toast shows it. */
import { swipeDirections, trackSwipe } from '#weftkit/core/components/toast/swipe.ts';
import { itemOf, type ToastContext } from '#weftkit/core/components/toast/toast-state.ts';
import type { createToastTimers } from '#weftkit/core/components/toast/toast-timers.ts';
import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { EDITABLE } from '#weftkit/core/foundation/forms/control.ts';
import { isWithin, pointOf } from '#weftkit/core/foundation/platform/box.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

export function createToastSwipes(
  { store, element, onDestroy }: Pick<ToastContext, 'store' | 'element' | 'onDestroy'>,
  { pause, resume }: Pick<ReturnType<typeof createToastTimers>, 'pause' | 'resume'>,
  close: (toastId: string, reason: string, event: Event) => boolean,
) {
  const drags = createDragSession(onDestroy);
  let pressed: string | undefined;

  /** Lets a toast lie where the page's styles put it. */
  const putBack = (toastId: string) => {
    const root = element('root', toastId);
    root?.removeAttribute('data-swipe-direction');
    root?.style.removeProperty('--toast-swipe-x');
    root?.style.removeProperty('--toast-swipe-y');
  };

  return {
    putBack,
    /** Ends the swipe of a toast that is gone: no release of a finger reaches the page from there. */
    cancel(toastId: string) {
      if (pressed === toastId) drags.cancel();
    },
    start(root: HTMLElement, toastId: string, press: PointerEvent) {
      const state = store.get();
      const toast = itemOf(state, toastId)?.toast;
      if (!toast || toast.dismissible === false || !drags.accepts(press)) return;
      const [target] = press.composedPath();
      if (target instanceof Element && target.closest(EDITABLE)) return;
      if (press.pointerType === 'mouse' && pressedText(press)) return;

      pressed = toastId;
      const { style } = root;
      trackSwipe(drags, root, press, swipeDirections(state.side, state.align, isRTL(root)), {
        onStart() {
          root.ownerDocument.getSelection()?.removeAllRanges();
          root.toggleAttribute('data-swiping', true);
          pause('swipe');
        },
        onMove({ x, y }) {
          style.setProperty('--toast-swipe-x', `${x}px`);
          style.setProperty('--toast-swipe-y', `${y}px`);
        },
        onEnd(direction, event) {
          root.removeAttribute('data-swiping');
          resume('swipe');
          // It leaves from where it was dragged to, and styles may send it on from there.
          if (direction) root.dataset.swipeDirection = direction;
          if (!direction || !close(toastId, 'swipe', event)) putBack(toastId);
        },
      });
    },
  };
}

/** Whether a press is on text that can be selected. */
function pressedText(press: MouseEvent) {
  const { target } = press;
  const { x, y } = pointOf(press);
  if (!(target instanceof Element)) return false;
  const text = target.ownerDocument.caretPositionFromPoint(x, y)?.offsetNode;
  if (!(text instanceof Text) || !isSelectable(text.parentElement)) return false;
  const range = target.ownerDocument.createRange();
  range.selectNodeContents(text);
  return [...range.getClientRects()].some((line) => isWithin({ x, y }, line));
}

function isSelectable(element: Element | null): boolean {
  if (!element) return true;
  const { userSelect } = getComputedStyle(element);
  return userSelect === 'auto' ? isSelectable(element.parentElement) : userSelect !== 'none';
}
