/**
 * One value, or a range of several, chosen by thumbs on a track.
 *
 * Each thumb holds a native range input that nobody sees: it takes the focus and the keys, and screen
 * readers move it as they would any other.
 */

import { createSliderApi } from '#weftkit/core/components/slider/slider-api.ts';
import {
  formText,
  isRange,
  type SliderState,
  sliderOptions,
  sliderState,
  syncSlider,
  valuesOf,
  valueText,
} from '#weftkit/core/components/slider/slider-state.ts';
import {
  indicatorStyle,
  styleSliders,
  thumbStyle,
} from '#weftkit/core/components/slider/slider-styles.ts';
import { percentOf, thumbBounds } from '#weftkit/core/components/slider/slider-values.ts';
import {
  controlDataAttrs,
  controlSlotState,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { bindValueInput } from '#weftkit/core/foundation/forms/hidden-input.ts';
import { onReset } from '#weftkit/core/foundation/forms/reset.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { keepInside } from '#weftkit/core/foundation/kernel/made-part.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import { bindPageLocale } from '#weftkit/core/foundation/text/locale.ts';

/**
 * Listed below both plain and with Shift, because a shifted arrow makes a large step.
 */
const KEYS = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'];

/**
 * The input's own id and the `for` of the value part both come from here, so they can't drift
 * apart. An id given by a field goes to the first thumb only; with id "s", the second thumb is
 * always "s-thumb-1".
 */
const thumbInputId = (state: SliderState, id: string, index: number) =>
  (index === 0 && state.thumbInputId) || `${id}-thumb-${index}`;

/**
 * Here `data-dragging` tells of a drag of any thumb. The thumb part spreads this first and then
 * overrides it with its own.
 */
const common = (state: SliderState): Attributes => ({
  'data-orientation': state.orientation,
  ...controlDataAttrs(state),
  'data-dragging': state.active === undefined ? undefined : '',
});

const flags = (state: SliderState) => ({
  ...controlSlotState(state),
  dragging: state.active !== undefined,
  orientation: state.orientation,
});

/** Most parts show no text, so the language that is learned with the first element is nothing to them. */
const textless = { pageLocale: [] } as const;

/** A thumb carries the names, and its input, which has the focus, tells them. */
const thumbProps = {
  index: typed<number>('key'),
  'aria-label': 'string',
  'aria-labelledby': 'string',
  'aria-describedby': 'string',
} as const;

/** What whoever renders a part gets to see. */
const sliderSlotState = (state: SliderState) => ({ value: state.value, ...flags(state) });

export const slider = definePrimitive({
  name: 'slider',
  options: sliderOptions,
  state: sliderState,
  sync: syncSlider,
  commits: ['value'],
  api: createSliderApi,
  agent: { actions: ['setValue'] },
  slots: (slot) => ({
    root: slot({
      role: 'group',
      selects: textless,
      state: sliderSlotState,
      attrs: (state, { id }) => ({
        ...common(state),
        // In a field, the first thumb has the id that labels look for.
        id: state.thumbInputId && isRange(state.value) ? `${id}-group` : undefined,
      }),
      // The locale stored here is part of what valueText passes to localeOf, so number texts
      // follow the page's language. Styles are written once per style scope, however many sliders
      // share it.
      bind(element, part) {
        styleSliders(element);
        bindPageLocale(element, (pageLocale) => part.store.set({ pageLocale }));
        return keepInside(part, 'input', 'input');
      },
    }),
    control: slot({
      selects: textless,
      state: sliderSlotState,
      attrs: common,
      on: { pointerdown: (event, { el, api }) => api.internal.press(event, el) },
    }),
    track: slot({
      selects: textless,
      state: sliderSlotState,
      attrs: common,
    }),
    indicator: slot({
      selects: textless,
      state: sliderSlotState,
      // A single value fills from 0%, while 20 and 80 on a range of 0 to 100 start at 20% with a
      // size of 60%.
      attrs: (state) => ({ ...common(state), style: indicatorStyle(state) }),
    }),
    thumb: slot({
      props: thumbProps,
      selects: {
        ...textless,
        value: [],
        // The thumb reads `value` but listens to its own entry in `thumbValues` instead, so
        // another thumb's move needn't concern it. This relies on both being written together
        // whenever the value changes.
        thumbValues: ({ props }) => [props.index ?? 0],
        last: ({ props }) => [props.index ?? 0],
      },
      // An index without a value falls back to the minimum, which gives 0 percent.
      state(state, { props: { index = 0 } }) {
        const thumbValue = valuesOf(state.value)[index] ?? state.min;
        return { ...flags(state), index, thumbValue, percent: percentOf(thumbValue, state) };
      },
      // The order counts: `data-dragging` has to follow the common attributes to mark only the
      // dragged thumb. A press reads `data-index` back to learn which thumb was grabbed.
      attrs: (state, { props: { index = 0 } }) => ({
        ...common(state),
        'data-index': String(index),
        'data-dragging': state.active === index ? '' : undefined,
        style: thumbStyle(state, index),
      }),
      bind: (_element, part) => keepInside(part, 'thumb-input', 'input'),
    }),
    'thumb-input': slot({
      role: 'slider',
      focus: 'native',
      keys: [...KEYS, ...KEYS.map((key) => `shift+${key}`), 'PageUp', 'PageDown', 'Home', 'End'],
      props: thumbProps,
      selects: {
        value: [],
        active: [],
        last: [],
        // The neighbours count too, since they set this input's `min` and `max`: when the first of
        // 20 and 80 moves to 30, the second input's lower limit becomes 30.
        thumbValues: ({ props: { index = 0 } }) => [index - 1, index, index + 1],
      },
      // The native limits are the thumb's bounds, not the slider's. For 20 and 80 with a gap of 5
      // steps of 1, the second input gets 25 to 100.
      attrs(state, { id, props }) {
        const { index = 0 } = props;
        const values = valuesOf(state.value);
        const value = values[index] ?? state.min;
        const { lower, upper } = thumbBounds(values, index, state);
        const disabled = isDisabled(state) ? '' : undefined;
        // HTML's `readonly` doesn't apply to range inputs, so these attributes only announce the
        // state; they don't stop the native input from moving.
        const readOnly = state.readOnly;
        return {
          'aria-label': props['aria-label'],
          'aria-labelledby': props['aria-labelledby'],
          'aria-describedby': props['aria-describedby'],
          id: thumbInputId(state, id, index),
          min: String(lower),
          max: String(upper),
          step: String(state.step),
          value: String(value),
          'aria-valuetext': valueText(value, state),
          'aria-orientation': state.orientation,
          'aria-readonly': readOnly ? 'true' : undefined,
          disabled,
          'data-disabled': disabled,
          'data-readonly': readOnly ? '' : undefined,
          // Last, since from then on the browser looks at all the rest with each that is written.
          type: 'range',
        };
      },
      on: {
        keydown: (event, { el, api, props }) => api.internal.keydown(event, el, props.index ?? 0),
        // Both events commit, since focus may leave while a key is still down, and its keyup then
        // goes to another element.
        keyup: (event, { api }) => api.internal.commitKeys(event),
        focusout: (event, { api }) => api.internal.commitKeys(event),
        // Native changes that come without a handled key, such as those from a screen reader,
        // arrive here.
        input: (event, { el, api, props }) =>
          api.internal.adjust(event, el as HTMLInputElement, props.index ?? 0),
      },
      // Once a native input's value has been changed, its `value` attribute no longer moves it. So
      // it is synced by hand: once now, then after each store change and on a form reset.
      bind(input: HTMLInputElement, part) {
        const sync = () => part.api.internal.syncInput(input, part.props.index ?? 0);
        sync();
        // A reset of the form moves the native input as well.
        return joinReleases([part.store.subscribe(sync), onReset(input, sync)]);
      },
    }),
    value: slot({
      role: 'status',
      // Each number is formatted by itself and then joined, so 20 and 80 read "20 – 80" with the
      // default format in English.
      state: (state) => ({
        ...sliderSlotState(state),
        text: valuesOf(state.value)
          .map((value) => valueText(value, state))
          .join(' – '),
      }),
      // Names every thumb's input, separated by spaces: with id "s", two values give "s-thumb-0
      // s-thumb-1".
      attrs: (state, { id }) => ({
        ...common(state),
        for: Array.from(valuesOf(state.value).keys(), (index) =>
          thumbInputId(state, id, index),
        ).join(' '),
        // The thumb says its value already.
        'aria-live': 'off',
      }),
    }),
    input: slot({
      selects: textless,
      // One hidden input carries the whole value under one name, so a range of 20 and 80 is
      // submitted as "20/80".
      attrs: (state) => ({
        type: 'hidden',
        name: state.name,
        value: formText(state.value),
        form: state.form,
        disabled: state.disabled ? '' : undefined,
      }),
      bind: (input: HTMLInputElement, { api, store }) =>
        bindValueInput(input, {
          // A function, so that each call reads the store afresh instead of keeping the value from
          // when the input was bound.
          value: () => formText(store.get().value),
          subscribe: store.subscribe,
          focus: () => api.focus(),
          reset: api.internal.reset,
          disabled: api.internal.setFormDisabled,
          autofill: api.internal.restore,
        }),
    }),
  }),
});
