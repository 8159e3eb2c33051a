/*
 * Checks what a gauge shows on screen and what it tells assistive technology. Options go through
 * `gaugeSettings` first, so the functions under test read a repaired range, and their results are
 * compared as plain strings.
 */
import { expect, test } from 'vitest';
import {
  formatGaugeValue,
  type GaugeState,
  gaugeAria,
  gaugeSettings,
  percentStyle,
} from '#weftkit/core/foundation/gauge/gauge.ts';

type Options = Parameters<typeof gaugeSettings>[0];

/**
 * The value joins the state as given, even outside the range; clamping is left to the functions
 * that read it.
 */
const gauge = (value: number | null, options: Options = {}): GaugeState => ({
  ...gaugeSettings(options),
  value,
  pageLocale: 'en-US',
  labels: [],
  bound: true,
});

// With min 10 and max 5, max is raised to 10: 9 then gives 0% and 10 gives 100%, without dividing
// by zero. NaN and Infinity fall back to 0 and 100. Currency and function formats get the raw
// value, not the share.
test.each([
  { name: 'half of a wider range', value: 50, options: { max: 200 }, percent: '25%', text: '25%' },
  { name: 'a third', value: 1, options: { max: 3 }, percent: '33.3333%', text: '33%' },
  { name: 'more than there is', value: 150, options: {}, percent: '100%', text: '100%' },
  { name: 'nobody knows', value: null, options: {}, percent: undefined, text: '' },
  {
    name: 'the end of a range without room',
    value: 10,
    options: { min: 10, max: 5 },
    percent: '100%',
    text: '100%',
  },
  {
    name: 'before a range without room',
    value: 9,
    options: { min: 10, max: 5 },
    percent: '0%',
    text: '0%',
  },
  {
    name: 'a range of nonsense',
    value: 50,
    options: { min: NaN, max: Infinity },
    percent: '50%',
    text: '50%',
  },
  {
    name: 'an amount',
    value: 2.5,
    options: { max: 10, format: { style: 'currency', currency: 'EUR' } as const, locale: 'de' },
    percent: '25%',
    text: '2,50\u00a0€',
  },
  {
    name: 'a finer share',
    value: 1,
    options: { max: 3, format: { style: 'percent', maximumFractionDigits: 1 } as const },
    percent: '33.3333%',
    text: '33.3%',
  },
  {
    name: 'words of its own',
    value: 3,
    options: { format: (value: number) => `${value} stars` },
    percent: '3%',
    text: '3 stars',
  },
])('a gauge at $name', ({ value, options, percent, text }) => {
  const state = gauge(value, options);
  expect([percentStyle(state), formatGaugeValue(state)]).toEqual([percent, text]);
});

test('a gauge tells readers its range, and its value in the words it is given', () => {
  // `toEqual` skips undefined keys, so this also holds that an unknown value sets neither
  // `aria-valuenow` nor `aria-valuetext`.
  expect(gaugeAria(gauge(null))).toEqual({ 'aria-valuemin': '0', 'aria-valuemax': '100' });
  const getValueLabel: Options['getValueLabel'] = (value, { formatted, percent, max }) =>
    `${value} of ${max}, ${formatted} or ${percent}`;
  // 60 is clamped to 50 for `aria-valuenow` and counts as 100 percent, while the label function
  // still receives 60.
  expect(gaugeAria(gauge(60, { max: 50, getValueLabel }))).toEqual({
    'aria-valuemin': '0',
    'aria-valuemax': '50',
    'aria-valuenow': '50',
    'aria-valuetext': '60 of 50, 100% or 100',
  });
});
