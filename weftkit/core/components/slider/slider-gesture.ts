/**
 * A pointer on the slider: the press takes the nearest thumb, which then follows.
 *
 * Where several thumbs lie on one another, the first move decides which one it takes.
 */
import type { SliderOptions, SliderState } from '#weftkit/core/components/slider/slider-state.ts';
import {
  fractionAlong,
  stackAt,
  thumbForDirection,
  thumbForPress,
  valueAt,
} from '#weftkit/core/components/slider/slider-values.ts';
import { createDragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

type Gesture = {
  /** Nothing while the press is undecided between the thumbs of `stack`. */
  thumb: number | undefined;
  readonly stack: readonly number[];
  /** How far beside its own place a thumb was grabbed; it keeps that distance. */
  readonly offset: number;
};

type Slider = {
  readonly context: PrimitiveContext<SliderOptions, SliderState>;
  values(): readonly number[];
  /** Moves a thumb as far as it may go. */
  move(thumb: number, target: number, details: GivenDetails): boolean;
  focus(thumb: number): void;
  end(event: Event): void;
};

/** Gives the handler of presses on the control. */
export function createSliderGesture({ context, values, move, focus, end }: Slider) {
  const { store, element } = context;
  const drag = createDragSession(context.onDestroy);
  let gesture: Gesture | undefined;

  store.subscribe(() => {
    if (gesture && isLocked(store.get())) drag.cancel();
  });

  const activate = (thumb: number) => {
    store.set({ active: thumb });
    focus(thumb);
  };

  function begin(pressed: number, grabbed: number | undefined, event: PointerEvent): Gesture {
    if (grabbed !== undefined) {
      const stack = stackAt(values(), grabbed);
      const offset = pressed - (values()[grabbed] ?? pressed);
      return { thumb: stack.length > 1 ? undefined : grabbed, stack, offset };
    }
    const { index, stack } = thumbForPress(values(), pressed);
    if (index !== undefined) move(index, pressed, { reason: 'track-press', event });
    return { thumb: index, stack, offset: 0 };
  }

  return (event: PointerEvent, control: HTMLElement) => {
    if (!drag.accepts(event) || isLocked(store.get()) || gesture) return;
    event.preventDefault();
    const box = (element('track') ?? control).getBoundingClientRect();
    const rtl = isRTL(control);
    const readValue = ({ x, y }: { readonly x: number; readonly y: number }) => {
      const state = store.get();
      const vertical = state.orientation === 'vertical';
      return valueAt(fractionAlong({ x, y }, box, { rtl, vertical }), state);
    };

    const pressed = readValue(event);
    const current = begin(pressed, thumbAt(event.target, control), event);
    gesture = current;
    activate(current.thumb ?? current.stack[0] ?? 0);

    drag.start(control, event, {
      onMove(to) {
        const at = readValue(to);
        if (current.thumb === undefined) {
          if (at === pressed) return;
          current.thumb = thumbForDirection(current.stack, at - pressed) ?? 0;
          activate(current.thumb);
        }
        move(current.thumb, at - current.offset, { reason: 'drag', event: to.event });
      },
      onEnd(release) {
        gesture = undefined;
        store.set({ active: undefined });
        end(release);
      },
    });
  };
}

/** The index of the thumb under a press. */
function thumbAt(target: EventTarget | null, control: HTMLElement) {
  const thumb =
    target instanceof Element && target.closest<HTMLElement>('[data-slot="slider-thumb"]');
  return thumb && control.contains(thumb) ? Number(thumb.dataset.index ?? 0) : undefined;
}
