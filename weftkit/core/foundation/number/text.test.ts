/*
 * Checks that text and numbers turn into each other across locales, numbering systems and styles.
 * The first table writes a number and reads it back with the same options; the next ones feed in
 * typed text, finished or not. The last tests cover the options for display and values that are no
 * number.
 */
import { expect, test } from 'vitest';
import { displayOptions, formatNumber } from '#weftkit/core/foundation/number/format.ts';
import { isPartialNumber, parseNumber } from '#weftkit/core/foundation/number/parse.ts';

const EURO = { style: 'currency', currency: 'EUR' } as const;
const DAYS = { style: 'unit', unit: 'day', unitDisplay: 'long' } as const;
const PERCENT = { style: 'percent' } as const;

// Each row brings its own signs to learn: accounting parentheses, an explicit plus, other digits,
// or units that may be written as words without a digit.
test.each([
  ['en-US', undefined],
  ['en-US', { ...EURO, currencySign: 'accounting' }],
  ['en-US', { signDisplay: 'always' }],
  ['de-DE', EURO],
  ['de-CH', undefined],
  ['fr-FR', EURO],
  ['sv-SE', undefined],
  ['he-IL', EURO],
  ['ar-EG', DAYS],
  ['fa-IR', PERCENT],
  ['hi-IN', { numberingSystem: 'deva' }],
  ['zh-CN', { numberingSystem: 'hanidec' }],
] as const)('%s reads back what it writes in %o', (locale, format) => {
  for (const value of [0, 1, 2, -1, -1234.5, 1234567, 0.25]) {
    // The fine step leaves room for decimals, so 0.25 isn't rounded away before it is read back.
    const options = displayOptions(format, 0.0001);
    expect(parseNumber(formatNumber(value, locale, options), locale, options)).toBe(value);
  }
});

// In `de-DE`, "1,234.5" is split at the comma, and the group sign in "234.5" then makes it null.
// "12,5 €" is read although its format shows no decimals, because the decimal sign is learnt from
// a separate format that has one. 400 nines overflow to infinity, which also gives null.
test.each([
  { text: '1.234,5', locale: 'de-DE', value: 1234.5 },
  { text: '1,234.5', locale: 'de-DE', value: null },
  { text: '(42)', value: -42 },
  { text: '42-', value: -42 },
  { text: ' \u2212 .5 ', value: -0.5 },
  { text: '１２．５', value: 12.5 },
  { text: "1'000", locale: 'de-CH', value: 1000 },
  { text: '50%', format: PERCENT, value: 0.5 },
  { text: '12,5 €', locale: 'de-DE', format: { ...EURO, maximumFractionDigits: 0 }, value: 12.5 },
  { text: '1.234', locale: 'de-DE', format: { maximumFractionDigits: 0 }, value: 1234 },
  { text: '1,5', locale: 'de-DE', format: { useGrouping: false }, value: 1.5 },
  { text: '1.2.3', value: null },
  { text: '-', value: null },
  { text: '', value: null },
  { text: 'twelve', value: null },
  { text: '9'.repeat(400), value: null },
])('"$text" in $locale is $value', ({ text, locale = 'en-US', format, value }) => {
  expect(parseNumber(text, locale, format)).toBe(value);
});

// Group signs are dropped wherever they stand before the decimals, so "$1,0" counts as 10 on its
// way to more.
test.each([
  ['', true],
  ['-', true],
  ['1.', true],
  ['$1,0', true],
  ['1.2.', false],
  ['1a', false],
])('"%s" may become a price: %s', (text, partial) => {
  const price = { style: 'currency', currency: 'USD' } as const;
  expect(isPartialNumber(text, 'en-US', price)).toBe(partial);
});

test('a minus is refused where nothing negative fits', () => {
  expect(isPartialNumber('-1', 'en-US', undefined, false)).toBe(false);
});

test('the step brings its decimals, a limit keeps its own', () => {
  expect(displayOptions(undefined, 0.00001).maximumFractionDigits).toBe(5);
  // A step of 0.001 is 0.1 %, so one decimal is enough.
  expect(displayOptions(PERCENT, 0.001).maximumFractionDigits).toBe(1);
  expect(displayOptions(EURO, 1).maximumFractionDigits).toBe(2);
  expect(displayOptions({ maximumFractionDigits: 0 }, 0.5).maximumFractionDigits).toBe(0);
});

test('nothing is written for no number', () => {
  expect([null, undefined, Number.NaN].map((value) => formatNumber(value, 'en-US'))).toEqual([
    '',
    '',
    '',
  ]);
  // A function may stand in for the format options and writes the text itself.
  expect(formatNumber(3, 'en-US', (value) => `${value} of 5`)).toBe('3 of 5');
});
