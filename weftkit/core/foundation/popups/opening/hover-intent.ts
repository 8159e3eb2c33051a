/** Tells a pointer that rests on a trigger from one that only passes, and from one on its way over. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { pointOf } from '#weftkit/core/foundation/platform/box.ts';
import { bridgeBetween } from '#weftkit/core/foundation/popups/opening/bridge.ts';

export function createHoverIntent({
  trigger,
  popup,
  closesOnLeave,
  closeDelay,
  close,
}: {
  trigger(): HTMLElement | undefined;
  popup(): HTMLElement | undefined;
  closesOnLeave(): boolean;
  closeDelay(): number;
  /** The event is the one that ended the hover. */
  close(event: PointerEvent): void;
}) {
  let opening: ReturnType<typeof setTimeout> | undefined;
  let closing: ReturnType<typeof setTimeout> | undefined;
  let leaveBridge = () => {};

  const stay = () => {
    clearTimeout(closing);
    leaveBridge();
  };
  const closeSoon = (event: PointerEvent) => {
    stay();
    closing = setTimeout(() => close(event), closeDelay());
  };
  return {
    clear() {
      clearTimeout(opening);
      stay();
    },
    /** Calls `open` after the delay; without it, only stays. */
    enter(event: PointerEvent, open?: () => void, delay = 0) {
      if (event.pointerType === 'touch') return;
      stay();
      if (!open) return;
      clearTimeout(opening);
      if (delay > 0) opening = setTimeout(open, delay);
      else open();
    },
    leave(event: PointerEvent) {
      if (event.pointerType === 'touch') return;
      clearTimeout(opening);
      if (!closesOnLeave()) return;
      const from = trigger()?.getBoundingClientRect();
      const content = popup();
      const isOnWay = from && content && bridgeBetween(from, content.getBoundingClientRect());
      if (isOutOfSight(event) || !content || !isOnWay?.(pointOf(event))) {
        closeSoon(event);
        return;
      }
      stay();
      const doc = content.ownerDocument;
      leaveBridge = joinReleases([
        on(doc, 'pointermove', (move) => {
          if (!isOnWay(pointOf(move))) closeSoon(move);
        }),
        on(doc, 'pointerout', (out) => {
          if (isOutOfSight(out)) closeSoon(out);
        }),
      ]);
    },
  };
}

/** In a frame, or outside the window, nobody sees the pointer go on. */
const isOutOfSight = ({ relatedTarget: next }: PointerEvent) =>
  !next || next instanceof HTMLIFrameElement;
