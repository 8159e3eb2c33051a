/*
 * Turns keys, pointer gestures, native input changes, form events and calls from code into changes
 * of a slider's value. A change takes one of two ways: `move` shifts a single thumb as a step of a
 * run, while `assign` sets all thumbs at once. Both work on a plain list of numbers and give the
 * result back in the shape that the state's value has. A run of steps stays open until `run.end`,
 * for example when a key goes up. Neither `move` nor `assign` checks for a locked slider;
 * `setValue` and the key handler do so before they call them.
 */
import { createSliderGesture } from '#weftkit/core/components/slider/slider-gesture.ts';
import {
  byThumb,
  type SliderNumbers,
  type SliderOptions,
  type SliderState,
  shapedAs,
  valuesOf,
  withinRange,
} from '#weftkit/core/components/slider/slider-state.ts';
import {
  keyTarget,
  moveThumb,
  thumbBounds,
} from '#weftkit/core/components/slider/slider-values.ts';
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { keepsValueOnReset } from '#weftkit/core/foundation/forms/reset.ts';
import { dispatchChange } from '#weftkit/core/foundation/forms/submit.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { deriveFromOptions, deriveState } from '#weftkit/core/foundation/kernel/derive.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import { parseRange } from '#weftkit/core/foundation/number/numbers.ts';
import { createValueRun } from '#weftkit/core/foundation/number/value-run.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';

export function createSliderApi(context: PrimitiveContext<SliderOptions, SliderState>) {
  const { store, options, element } = context;
  const formInput = () => element('input');
  const run = createValueRun<SliderNumbers>(context, formInput);

  // Refits the value when the options change. The patch is laid over the state first, so if `max`
  // falls from 100 to 50, a value of 80 is held against 50. A value given by the options is left
  // to its owner, and with `min` above `max` there is no range to fit into.
  deriveFromOptions(context, ['value'], (patch, state, { value }) => {
    const next = { ...state, ...patch };
    if (value !== undefined || next.min > next.max) return undefined;
    return { value: withinRange(next.value, next) };
  });
  // Keeps the values by thumb in step with `value`. Returning undefined for equal contents keeps
  // the old object, so nothing changes for those who compare it.
  deriveState(context, ['thumbValues'], ({ value, thumbValues }) => {
    const next = byThumb(value);
    return sameWithin(next, thumbValues) ? undefined : { thumbValues: next };
  });

  const values = () => valuesOf(store.get().value);
  const focus = (thumb = 0) =>
    element('thumb-input', String(thumb))?.focus({ preventScroll: true });

  /** Moves one thumb as far as it may; tells whether it moved. */
  function move(thumb: number, target: number, given: GivenDetails, tellsForm = true) {
    const state = store.get();
    const before = values();
    const moved = moveThumb(before, thumb, target, state);
    const details = { ...given, thumb };
    // Compares by identity: `moveThumb` has to hand back the very same list when the thumb stays
    // put. A refused step also ends here, before `last` is set or the form hears of it.
    if (moved === before || !run.step(shapedAs(state.value, moved), details)) return false;
    store.set({ last: thumb });
    if (tellsForm) dispatchChange(formInput(), ['input']);
    return true;
  }

  /** Asks for a whole value, with every thumb on the grid and apart from the others. */
  function assign(value: SliderNumbers, given: GivenDetails) {
    const state = store.get();
    let next = valuesOf(withinRange(value, state));
    // The loop goes on reading its targets from the list it started with, while `next` is replaced
    // on each turn. So each thumb is fitted against the neighbours already placed before it.
    for (const [thumb, target] of next.entries()) next = moveThumb(next, thumb, target, state);
    const shaped = shapedAs(state.value, next);
    return run.change(shaped, { ...given, thumb: undefined });
  }

  // Gestures get the same `move` as the keys, so a dragged thumb obeys the same bounds and grid.
  const press = createSliderGesture({ context, values, move, focus, end: run.end });

  return {
    getValue: () => store.get().value,
    /** Tells whether the value changed. */
    setValue(value: SliderNumbers, { reason = 'imperative', event }: Partial<GivenDetails> = {}) {
      return !isLocked(store.get()) && assign(value, { reason, event });
    },
    focus,

    internal: {
      /** Thumbs are told apart by their index; one alone needs none. */
      keyOf: (index = 0) => String(index),
      press,
      settle: () => run.end(),

      keydown(event: KeyboardEvent, input: HTMLElement, thumb: number) {
        const state = store.get();
        if (isDisabled(state)) return;
        const target = keyTarget(event, {
          value: values()[thumb] ?? state.min,
          bounds: thumbBounds(values(), thumb, state),
          range: state,
          orientation: state.orientation,
          rtl: isRTL(input),
        });
        // Keys that mean nothing to a slider, such as Tab, keep their normal effect.
        if (target === undefined) return;
        // Also where nothing may change: the native input would step by itself.
        event.preventDefault();
        if (!state.readOnly) move(thumb, target, { reason: 'step-key', event });
      },
      /** A key went up, or the focus went away from its thumb. */
      commitKeys(event: Event) {
        // Only a run made by keys is ended here, so a key going up during a drag doesn't cut the
        // drag short.
        if (run.reason() === 'step-key') run.end(event);
      },

      /** Assistive technology moved the native input. */
      adjust(event: Event, input: HTMLInputElement, thumb: number) {
        const details = { reason: 'accessibility-adjust', event };
        const mayMove = !store.get().readOnly;
        // The input tells the form by itself.
        const moved = mayMove && move(thumb, input.valueAsNumber, details, false);
        // Ended at once, since no key going up will follow to close this run.
        if (moved) run.end(event, { tellsForm: false });
        // Runs even if the move was refused: the native input has already changed by itself and
        // must be set back to the thumb's real value.
        syncInput(input, thumb);
      },
      syncInput,

      reset() {
        const { value, defaultValue } = options();
        if (keepsValueOnReset(value, defaultValue)) return;
        // Goes straight to the run and not through `assign`, so the initial value is not fitted to
        // the grid again.
        run.change(store.get().initial, { reason: 'reset', thumb: undefined });
      },
      restore(text: string) {
        const saved = parseRange(text);
        // Text that doesn't parse leaves the value as it is. There is no test for a lock here,
        // unlike in `setValue`.
        if (saved) assign(saved, { reason: 'restore' });
      },
      setFormDisabled: (formDisabled: boolean) => store.set({ formDisabled }),
    },
  };

  /** Keeps a native input at its thumb, and within its bounds. */
  function syncInput(input: HTMLInputElement, thumb: number) {
    const state = store.get();
    // The bounds are those of this thumb among the others, not of the whole slider. They change
    // when a neighbour moves, so an input may need this without its own value having changed.
    const { lower, upper } = thumbBounds(values(), thumb, state);
    const min = String(lower);
    const max = String(upper);
    const value = String(values()[thumb] ?? state.min);
    if (input.min !== min) input.min = min;
    if (input.max !== max) input.max = max;
    // The value last, since the browser keeps it within the bounds.
    if (input.value !== value) input.value = value;
  }
}
