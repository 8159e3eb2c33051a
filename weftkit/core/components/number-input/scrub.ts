/*
 * Turns a pointer press on a scrub area into steps of the number input. The press handler marks
 * the input as scrubbing and starts a drag; each move adds to a distance that is paid out in whole
 * steps, and the end clears the state and commits once. Position, distance and the drag flag
 * belong to a single press, while the store carries what the parts render.
 */
import type { NumberInputState } from '#weftkit/core/components/number-input/number-input-state.ts';
import { isDrag } from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import type { DragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { stepSize } from '#weftkit/core/foundation/number/keys.ts';
import type { StepMove } from '#weftkit/core/foundation/number/steps.ts';

export type ScrubArea = {
  readonly orientation?: 'horizontal' | 'vertical' | undefined;
  readonly pixelsPerStep?: number | undefined;
};

type NumberInput = {
  readonly store: PrimitiveStore<NumberInputState>;
  readonly drag: DragSession;
  step(steps: number, size: StepMove['size'], details: GivenDetails): boolean;
  commit(event: Event): void;
  /** The press was no drag. */
  tap(): void;
};

/** Gives the handler of presses that turn into steps as the pointer moves. */
export const createScrub =
  ({ store, drag, step, commit, tap }: NumberInput) =>
  (press: PointerEvent, area: HTMLElement, props: ScrubArea) => {
    // Tested before any side effect, so a refused press leaves the store and the document
    // untouched.
    if (!drag.accepts(press) || isLocked(store.get())) return;
    press.preventDefault();
    // A missing, zero or negative setting falls back to 2, which also keeps the division below
    // from dividing by zero.
    const pixels = props.pixelsPerStep && props.pixelsPerStep > 0 ? props.pixelsPerStep : 2;
    const unblock = on(area.ownerDocument, 'selectstart', (event) => event.preventDefault());
    let at = { x: press.clientX, y: press.clientY };
    let distance = 0;
    let dragged = false;
    store.set({ scrubbing: true });

    drag.start(area, press, {
      lock: true,
      onMove({ x, y, movementX, movementY, locked, event }) {
        // A locked pointer keeps its client position, so the travelled offset says nothing there;
        // any locked move counts as a drag.
        dragged ||= locked || isDrag(x - press.clientX, y - press.clientY);
        if (locked) {
          // In a window 1280 wide, 1270 plus 20 wraps to 10, and 5 minus 10 wraps to 1275.
          at = {
            x: wrap(at.x + movementX, window.innerWidth),
            y: wrap(at.y + movementY, window.innerHeight),
          };
          store.set({ cursor: at });
        } else {
          // Follows the free pointer, so that the drawn cursor starts from there once the lock
          // takes hold.
          at = { x, y };
        }
        // Moving up has a negative movementY, hence the sign: up increases.
        distance += props.orientation === 'vertical' ? -movementY : movementX;
        // The rest is carried over, so slow moves add up. At 2 pixels a step, a move of 5 gives 2
        // steps and leaves 1; a following move of -4 makes -3, which gives -1 step and leaves -1.
        const steps = Math.trunc(distance / pixels);
        distance -= steps * pixels;
        if (steps) step(steps, stepSize(event), { reason: 'scrub', event });
      },
      // Runs for canceled drags as well: steps already taken stay and are committed. Only a press
      // that neither moved far enough nor was canceled counts as a tap.
      onEnd(event, canceled) {
        unblock();
        store.set({ scrubbing: false, cursor: undefined });
        commit(event);
        if (!dragged && !canceled) tap();
      },
    });
  };

/** A cursor that leaves the window comes back on the other side. */
const wrap = (place: number, size: number) => ((place % size) + size) % size;
