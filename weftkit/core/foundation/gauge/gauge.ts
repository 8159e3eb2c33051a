/** A number within a range that people only read: its share of the range, its words, its attributes. */
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';
import { formatNumber, type NumberFormat } from '#weftkit/core/foundation/number/format.ts';
import { clamp, roundTo } from '#weftkit/core/foundation/number/numbers.ts';
import { localeOf } from '#weftkit/core/foundation/text/locale.ts';

/** Words a value for people who hear it. */
type ValueLabel = (
  value: number | null,
  about: {
    readonly formatted: string;
    readonly percent: number | undefined;
    readonly min: number;
    readonly max: number;
  },
) => string | undefined;

export const gaugeOptions = {
  value: typed<number | null>('number'),
  min: 'number',
  max: 'number',
  format: typed<NumberFormat>('value'),
  locale: 'string',
  getValueLabel: typed<ValueLabel>('value'),
} as const;

type Settings = {
  min: number;
  max: number;
  format: NumberFormat | undefined;
  locale: string | undefined;
  getValueLabel: ValueLabel | undefined;
};

export type GaugeState = Settings & {
  /** Null while nobody can tell. */
  value: number | null;
  /** The language of the page around it. */
  pageLocale: string | null;
  /** The ids of the parts that label it. */
  labels: readonly string[];
  bound: boolean;
};

export const isFiniteNumber = (value: unknown): value is number => Number.isFinite(value);

/** The range never runs backwards. */
export function gaugeSettings({ min, max, ...options }: Partial<Settings>): Settings {
  const least = isFiniteNumber(min) ? min : 0;
  return {
    min: least,
    max: Math.max(least, isFiniteNumber(max) ? max : 100),
    format: options.format,
    locale: options.locale,
    getValueLabel: options.getValueLabel,
  };
}

export function percentBetween(value: number, min: number, max: number) {
  if (max === min) return value >= max ? 100 : 0;
  return ((clamp(value, min, max) - min) / (max - min)) * 100;
}

export const percentOf = ({ value, min, max }: GaugeState) =>
  value === null ? undefined : percentBetween(value, min, max);

/** A percentage for styles. */
export function percentStyle(state: GaugeState) {
  const percent = percentOf(state);
  return percent === undefined ? undefined : `${roundTo(percent, 4)}%`;
}

/** The value as people read it: its share of the range, unless its format is of another kind. */
export function formatGaugeValue(state: GaugeState) {
  const { value, format } = state;
  const percent = percentOf(state);
  if (value === null || percent === undefined) return '';
  const isShare = !format || (typeof format === 'object' && format.style === 'percent');
  return isShare
    ? formatNumber(percent / 100, localeOf(state), format ?? { style: 'percent' })
    : formatNumber(value, localeOf(state), format);
}

export function gaugeValueText(state: GaugeState) {
  const { value, min, max, getValueLabel } = state;
  const formatted = formatGaugeValue(state);
  if (!getValueLabel) return formatted || undefined;
  return getValueLabel(value, { formatted, percent: percentOf(state), min, max }) || undefined;
}

export function gaugeAria(state: GaugeState): Attributes {
  const { value, min, max } = state;
  return {
    'aria-valuemin': String(min),
    'aria-valuemax': String(max),
    'aria-valuenow': value === null ? undefined : String(clamp(value, min, max)),
    'aria-valuetext': gaugeValueText(state),
  };
}
