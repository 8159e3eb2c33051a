/** What a slider knows, and how its value reads as text. */
import {
  normalizeValues,
  type SliderRange,
} from '#weftkit/core/components/slider/slider-values.ts';
import { type Orientation, orientationOf } from '#weftkit/core/foundation/focus/collection.ts';
import {
  controlOptions,
  type FormControlState,
  syncControl,
} from '#weftkit/core/foundation/forms/control-state.ts';
import type { ChangeDetails, CommitDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  displayOptions,
  formatNumber,
  type NumberFormat,
} from '#weftkit/core/foundation/number/format.ts';
import { parseRange } from '#weftkit/core/foundation/number/numbers.ts';
import type { StepRange } from '#weftkit/core/foundation/number/steps.ts';
import { localeOf, pageLocale } from '#weftkit/core/foundation/text/locale.ts';

/** One number for one thumb, an ascending list for several. */
export type SliderNumbers = number | readonly number[];

/** Which thumb moved; nothing when the value changed as a whole. */
type Thumb = { readonly thumb: number | undefined };
export type SliderChange = ChangeDetails & Thumb;
export type SliderCommit = CommitDetails & Thumb;

/** A method's type, so that an owner may expect the kind of value that they gave. */
type Report<Details> = { told(value: SliderNumbers, details: Details): void }['told'];

export const sliderOptions = {
  value: valueAttribute,
  defaultValue: valueAttribute,
  onValueChange: typed<Report<SliderChange>>('callback'),
  onValueCommit: typed<Report<SliderCommit>>('callback'),
  min: 'number',
  max: 'number',
  step: 'number',
  largeStep: 'number',
  minStepsBetweenThumbs: 'number',
  orientation: typed<Orientation>('string'),
  format: typed<NumberFormat>('value'),
  locale: 'string',
  ...controlOptions,
  /** The id of the first thumb's input, where a field gives one. */
  thumbInputId: 'string',
} as const;

export type SliderOptions = OptionValues<typeof sliderOptions>;

export type SliderState = SliderRange &
  FormControlState & {
    value: SliderNumbers;
    /** What a reset of the form goes back to. */
    initial: SliderNumbers;
    /** Each thumb's value by its index, so that a thumb hears only of its own. */
    thumbValues: Readonly<Record<string, number>>;
    orientation: Orientation;
    format: NumberFormat | undefined;
    locale: string | undefined;
    pageLocale: string | null;
    thumbInputId: string | undefined;
    /** The thumb that is being dragged. */
    active: number | undefined;
    /** The thumb that moved last, which lies above the others. */
    last: number | undefined;
  };

export function sliderState(options: SliderOptions): SliderState {
  const settings = settingsOf(options);
  const { value, defaultValue, min = 0 } = options;
  const start = withinRange(value ?? defaultValue ?? min, settings);
  return {
    ...settings,
    value: start,
    initial: start,
    thumbValues: byThumb(start),
    formDisabled: false,
    // Mostly right already, so that no thumb has to tell its value twice.
    pageLocale: typeof document === 'undefined' ? null : (pageLocale() ?? null),
    thumbInputId: undefined,
    active: undefined,
    last: undefined,
  };
}

export function syncSlider(options: SliderOptions): Partial<SliderState> {
  const settings = settingsOf(options);
  const { value, defaultValue, thumbInputId } = options;
  return {
    ...settings,
    ...(value !== undefined && { value: withinRange(value, settings) }),
    ...(defaultValue !== undefined && { initial: withinRange(defaultValue, settings) }),
    ...(thumbInputId !== undefined && { thumbInputId }),
  };
}

function settingsOf(options: SliderOptions) {
  const { min = 0, max = 100, minStepsBetweenThumbs = 0, orientation } = options;
  const step = options.step && options.step > 0 ? options.step : 1;
  return {
    min,
    max,
    step,
    largeStep: options.largeStep ?? step * 10,
    minStepsBetweenThumbs,
    orientation: orientationOf<Orientation>(orientation, 'horizontal'),
    format: options.format,
    locale: options.locale,
    ...syncControl(options),
  };
}

export const valuesOf = (value: SliderNumbers) => (typeof value === 'number' ? [value] : value);

/** Whether there are several thumbs. */
export const isRange = (value: SliderNumbers = 0) => valuesOf(value).length > 1;

/** The values in the shape that the slider's value has. */
export const shapedAs = (value: SliderNumbers, values: readonly number[]): SliderNumbers =>
  typeof value === 'number' ? (values[0] ?? value) : values;

export const withinRange = (value: SliderNumbers, range: StepRange) =>
  shapedAs(value, normalizeValues(valuesOf(value), range));

export const byThumb = (value: SliderNumbers): Readonly<Record<string, number>> =>
  Object.fromEntries(valuesOf(value).entries());

/** What a form gets. */
export const formText = (value: SliderNumbers) => valuesOf(value).join('/');

/** What people read. */
export const valueText = (value: number, { format, step, ...state }: SliderState) =>
  formatNumber(
    value,
    localeOf(state),
    typeof format === 'function' ? format : displayOptions(format, step),
  );

/** Reads a value from the text of an attribute: "30", or "20/80". */
function valueAttribute(text: string | null): SliderNumbers | undefined {
  const values = parseRange(text ?? '');
  return values?.length === 1 ? values[0] : values;
}
