/**
 * A press on a trigger that goes on to what it opened: people press, drag to an item and let go there.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { setStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { isWithin, pointOf } from '#weftkit/core/foundation/platform/box.ts';

// A shorter press only opens, wherever the pointer is by then.
const HOLD_MS = 200;
const DRAG_PX = 4;

/** How a press ended. */
export type Release = {
  readonly event: PointerEvent;
  readonly target: Node;
  /** Where it began, also if what opened lies over that by now. */
  readonly onTrigger: boolean;
  readonly held: boolean;
  readonly dragged: boolean;
};

export function createTriggerPress(onDestroy: (cleanup: () => void) => void) {
  let swallowsClick = false;
  let stopWaiting = () => {};
  onDestroy(() => stopWaiting());

  return {
    /** The press was dealt with, so its click does nothing. `release` hears how it ends. */
    follow(trigger: HTMLElement, down: PointerEvent, release: (end: Release) => void) {
      swallowsClick = true;
      stopWaiting();
      // A frame would keep the end of the press to itself.
      const frames = [...trigger.ownerDocument.querySelectorAll('iframe')];
      stopWaiting = joinReleases([
        ...frames.map((frame) => setStyle(frame, 'pointer-events', 'none')),
        on(window, 'pointerup', (event) => {
          stopWaiting();
          const target = event.composedPath()[0] as Node;
          const hitsTrigger = trigger.contains(target);
          // Then no click follows.
          if (!hitsTrigger) swallowsClick = false;
          const onTrigger =
            hitsTrigger || isWithin(pointOf(event), trigger.getBoundingClientRect());
          const moved = Math.hypot(event.clientX - down.clientX, event.clientY - down.clientY);
          const held = event.timeStamp - down.timeStamp >= HOLD_MS;
          release({ event, target, onTrigger, held, dragged: moved > DRAG_PX });
        }),
        on(window, 'pointercancel', () => stopWaiting()),
      ]);
    },
    /** Whether a click only ends a press that was dealt with. One made by a key ends none. */
    consumePressClick({ detail }: MouseEvent) {
      const consumed = swallowsClick && detail !== 0;
      swallowsClick = false;
      return consumed;
    },
  };
}
