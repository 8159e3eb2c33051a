/** What a number input knows, and how its number and its text turn into one another. */
import {
  controlOptions,
  type FormControlState,
  isLocked,
  syncControl,
} from '#weftkit/core/foundation/forms/control-state.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  displayOptions,
  formatNumber,
  numberFormatter,
} from '#weftkit/core/foundation/number/format.ts';
import { clamp, decimalsOf, roundTo } from '#weftkit/core/foundation/number/numbers.ts';
import { isPartialNumber, parseNumber } from '#weftkit/core/foundation/number/parse.ts';
import {
  maxOnGrid,
  type StepMove,
  type StepRange,
  snapToStep,
  stepValue,
} from '#weftkit/core/foundation/number/steps.ts';
import { localeOf } from '#weftkit/core/foundation/text/locale.ts';

export const numberInputOptions = {
  value: numberAttribute,
  defaultValue: numberAttribute,
  onValueChange: 'callback',
  onValueCommit: 'callback',
  min: 'number',
  max: 'number',
  step: 'number',
  largeStep: 'number',
  smallStep: 'number',
  format: typed<Intl.NumberFormatOptions>('value'),
  locale: 'string',
  /** Whether the wheel steps while the input has the focus. */
  wheel: 'boolean',
  ...controlOptions,
  /** The id of the text control, where a field gives one. */
  controlId: 'string',
} as const;

export type NumberInputOptions = OptionValues<typeof numberInputOptions>;

type Range = StepRange & { readonly smallStep: number; readonly largeStep: number };

export type NumberInputState = Range &
  FormControlState & {
    /** Null while the input is empty. */
    value: number | null;
    /** What a reset of the form goes back to. */
    initial: number | null;
    /** What the control shows: the value, or what somebody is about to make of it. */
    text: string;
    format: Intl.NumberFormatOptions | undefined;
    locale: string | undefined;
    pageLocale: string | null;
    wheel: boolean;
    controlId: string | undefined;
    scrubbing: boolean;
    /** Where the cursor that stands in for a locked pointer is. */
    cursor: { readonly x: number; readonly y: number } | undefined;
    platform: 'ios' | 'android' | 'other';
  };

export function numberInputState(options: NumberInputOptions): NumberInputState {
  const { value, defaultValue = null } = options;
  const start = value === undefined ? defaultValue : value;
  const state: NumberInputState = {
    ...settingsOf(options),
    value: start,
    initial: start,
    text: '',
    pageLocale: null,
    formDisabled: false,
    controlId: undefined,
    scrubbing: false,
    cursor: undefined,
    platform: 'other',
  };
  return { ...state, text: displayText(state) };
}

export function syncNumberInput(options: NumberInputOptions): Partial<NumberInputState> {
  const { value, defaultValue, controlId } = options;
  return {
    ...settingsOf(options),
    ...(value !== undefined && { value }),
    ...(defaultValue !== undefined && { initial: defaultValue }),
    ...(controlId !== undefined && { controlId }),
  };
}

function settingsOf(options: NumberInputOptions) {
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = options;
  const { wheel = false, format, locale } = options;
  const step = positive(options.step) ?? (format?.style === 'percent' ? percentStep(format) : 1);
  return {
    min,
    max,
    step,
    largeStep: positive(options.largeStep) ?? step * 10,
    smallStep: positive(options.smallStep) ?? roundTo(step / 10, decimalsOf(step) + 1),
    format,
    locale,
    wheel,
    ...syncControl(options),
  };
}

const positive = (value = 0) => (value > 0 ? value : undefined);

/** One of the last digit that the format shows. */
function percentStep({ maximumFractionDigits, minimumFractionDigits }: Intl.NumberFormatOptions) {
  const decimals = 2 + (maximumFractionDigits ?? minimumFractionDigits ?? 0);
  return roundTo(10 ** -decimals, decimals);
}

const displayFormat = ({ format, step }: NumberInputState) => displayOptions(format, step);

/** Changes when the same number would read otherwise. */
export const notationOf = (state: NumberInputState) =>
  `${localeOf(state)} ${JSON.stringify(displayFormat(state))}`;

export const displayText = (state: NumberInputState) =>
  formatNumber(state.value, localeOf(state), displayFormat(state));

/** The number that a text means: null for none, nothing for a text that is no number. */
export function readText(state: NumberInputState, text = state.text): number | null | undefined {
  if (!text.trim()) return null;
  return parseNumber(text, localeOf(state), displayFormat(state)) ?? undefined;
}

/** Whether somebody may be on the way to a number with this text. */
export const mayBecomeNumber = (state: NumberInputState, text: string) =>
  isPartialNumber(text, localeOf(state), displayFormat(state), state.min < 0);

/** The nearest number that the input allows. */
export const allowed = (value: number, range: StepRange) =>
  snapToStep(clamp(value, range.min, range.max), range);

/** The number that many steps on from what the text means. */
export function stepped(state: NumberInputState, steps: number, size: StepMove['size']) {
  const read = readText(state);
  if (read === null) return stepValue(0, steps, state);
  const start = read ?? state.value ?? 0;
  if (size === 'large') return allowed(start + steps * state.largeStep, state);
  return stepValue(start, steps, size === 'small' ? { ...state, step: state.smallStep } : state);
}

export function isAtBound(
  state: NumberInputState,
  direction: number,
  size: StepMove['size'] = 'step',
) {
  const { value, min, smallStep } = state;
  if (value === null) return false;
  const range = size === 'small' ? { ...state, step: smallStep } : state;
  return direction > 0 ? value >= maxOnGrid(range) : value <= min;
}

export const canStep = (state: NumberInputState, direction: number, size?: StepMove['size']) =>
  !isLocked(state) && !isAtBound(state, direction, size);

/** Which keys a keyboard on the screen shows. Some have no minus among their digits. */
export function inputModeOf(state: NumberInputState) {
  const { min, platform, step } = state;
  if (min < 0 && platform === 'ios') return 'text';
  if (min < 0 && platform === 'android') return 'numeric';
  const format = numberFormatter(localeOf(state), state.format).resolvedOptions();
  return decimalsOf(step) || format.maximumFractionDigits ? 'decimal' : 'numeric';
}

/** Reads a value from the text of an attribute. */
function numberAttribute(text: string | null): number | null | undefined {
  if (text === null) return undefined;
  const value = Number(text);
  return text.trim() && Number.isFinite(value) ? value : null;
}
