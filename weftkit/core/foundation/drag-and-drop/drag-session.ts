import {
  bindDrag,
  type DragOptions,
  isDrag,
  isFreePress,
} from '#weftkit/core/foundation/drag-and-drop/drag.ts';
import { swallowNextClick } from '#weftkit/core/foundation/drag-and-drop/swallow-click.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';

export type WaitOptions = DragOptions & {
  /** Whether to follow from this move on; false lets the press go, nothing waits for the next. */
  readonly pick: (event: PointerEvent) => boolean | undefined;
  /** The pointer was released before any move was picked. */
  readonly onTap?: (event: PointerEvent) => void;
};

export type DragSession = ReturnType<typeof createDragSession>;

/** Runs one drag at a time for a component, until its owner is destroyed. */
export function createDragSession(onDestroy?: (cleanup: () => void) => void) {
  let running: { readonly press: PointerEvent; cancel(): void } | undefined;

  const cancel = () => running?.cancel();
  onDestroy?.(cancel);

  /** Gives the end of its turn, which another drag's turn survives. */
  function take(press: PointerEvent, onCancel: () => void) {
    const turn = {
      press,
      cancel() {
        finish();
        onCancel();
      },
    };
    const finish = () => {
      if (running === turn) running = undefined;
    };
    running = turn;
    return finish;
  }

  function start(element: HTMLElement, press: PointerEvent, options: DragOptions) {
    const { onStart, onEnd } = options;
    const finish = take(press, () => {
      stop();
      onEnd?.(press, true);
    });
    const stop = bindDrag(element, press, {
      ...options,
      onStart:
        onStart &&
        ((event) => {
          const wanted = onStart(event);
          if (wanted === false) finish();
          return wanted;
        }),
      onEnd(event, canceled) {
        finish();
        onEnd?.(event, canceled);
      },
    });
  }

  return {
    /** Whether a press may start a drag. One that its release never reached ends first. */
    accepts(event: PointerEvent): boolean {
      if (!isFreePress(event)) return false;
      const stale = running?.press !== event && running?.press.pointerType === event.pointerType;
      if (stale) cancel();
      return !running;
    },

    start,

    /** Waits, without taking the pointer, until a move tells what the press is about. */
    startOnMove(element: HTMLElement, press: PointerEvent, options: WaitOptions) {
      const { pick, onTap, ...drag } = options;
      const doc = element.ownerDocument;
      const releases: (() => void)[] = [];
      const stop = joinReleases(releases);
      const letGo = () => {
        stop();
        finish();
      };
      const finish = take(press, stop);
      const hear = (
        type: 'pointermove' | 'pointerup' | 'pointercancel',
        run: (event: PointerEvent) => void,
      ) =>
        on(doc, type, (event) => {
          if (event.pointerId === press.pointerId) run(event);
        });
      releases.push(
        hear('pointermove', (event) => {
          const released = event.pointerType === 'mouse' && !event.buttons;
          const wanted = released ? false : pick(event);
          if (wanted === undefined) return;
          letGo();
          if (!wanted) return;
          start(element, event, {
            ...drag,
            onEnd(end, canceled) {
              const isClick = canceled || !endsAway(end, press, event);
              if (!isClick) swallowNextClick(doc, false, press.pointerId);
              drag.onEnd?.(end, canceled);
            },
          });
        }),
        hear('pointerup', (event) => {
          letGo();
          onTap?.(event);
        }),
        hear('pointercancel', letGo),
      );
    },

    cancel,
  };
}

/** A drag from a move on may end near it, yet away from the press: that is no click either. */
function endsAway(end: PointerEvent, press: PointerEvent, from: PointerEvent) {
  const isAway = (origin: PointerEvent) =>
    isDrag(end.clientX - origin.clientX, end.clientY - origin.clientY);
  return isAway(press) && !isAway(from);
}
