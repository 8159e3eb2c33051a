import {
  bindHold,
  type HoldInput,
  type HoldPress,
} from '#weftkit/core/foundation/direct-manipulation/hold.ts';
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { isWithin, pointOf } from '#weftkit/core/foundation/platform/box.ts';

type RepeatStep = {
  readonly event: Event;
  readonly input: HoldInput;
  /** How many steps the press has made, this one included. */
  readonly count: number;
};

type RepeatOptions = {
  /** Milliseconds until the first repeat, then from one to the next. */
  readonly delay?: number;
  readonly repeat?: number;
  readonly keys?: readonly string[];
  readonly disabled?: () => boolean;
  /** False refuses the press. */
  readonly onPress?: (press: HoldPress) => boolean | undefined;
  /** False ends the repetition. */
  readonly onStep: (step: RepeatStep) => boolean | undefined;
  readonly onEnd?: (end: RepeatStep) => void;
};

/**
 * Steps while a button is pressed, as long as the pointer is on it.
 *
 * Mouse and keys step at once. A finger may only be about to scroll, so it steps when it lifts as a
 * tap, or stays.
 */
export function bindRepeatPresses(
  element: HTMLElement,
  options: RepeatOptions,
  onRefuse?: () => void,
) {
  const { delay = 400, repeat = 60, keys, disabled, onStep, onEnd } = options;
  let count = 0;
  let goesOn = true;
  let inside = true;
  let unfollow = () => {};

  function step(event: Event, input: HoldInput) {
    count++;
    goesOn = onStep({ event, input, count }) !== false;
  }

  /** The box is read once: what a step changes may move the button away from the pointer. */
  function follow({ pointerId }: PointerEvent) {
    const box = element.getBoundingClientRect();
    unfollow = on(element.ownerDocument, 'pointermove', (event) => {
      if (event.pointerId === pointerId) inside = isWithin(pointOf(event), box);
    });
  }

  const unbind = bindHold(element, {
    delay,
    repeat,
    keys,
    disabled,
    tolerance: Number.POSITIVE_INFINITY,

    onPress(press) {
      if (options.onPress?.(press) === false) {
        onRefuse?.();
        return false;
      }
      const { event, input } = press;
      count = 0;
      goesOn = true;
      inside = true;
      if (input === 'mouse' || input === 'keyboard') {
        let blurred = false;
        const stopHearing = on(element, 'blur', () => {
          blurred = true;
        });
        step(event, input);
        stopHearing();
        if (blurred) {
          onRefuse?.();
          onEnd?.({ event, input, count });
          return false;
        }
      }
      if (event instanceof PointerEvent) follow(event);
      return true;
    },

    onHold({ event, input }) {
      if (goesOn && inside) step(event, input);
      return goesOn;
    },

    onEnd({ event, input, held, canceled }) {
      unfollow();
      const isTap = (input === 'touch' || input === 'pen') && !held && !canceled && inside;
      if (isTap && !disabled?.()) step(event, input);
      onEnd?.({ event, input, count });
    },
  });

  return () => {
    unbind();
    unfollow();
  };
}
