/*
 * Pins the edge cases of the number helpers: exponents, infinity, rounding dust and bounds that
 * cross.
 */
import { expect, test } from 'vitest';
import { clamp, decimalsOf, parseRange, roundTo } from '#weftkit/core/foundation/number/numbers.ts';

// 1.5e-7 has one written decimal, and its exponent of -7 adds seven more: 8.
test.each([
  [12, 0],
  [1.25, 2],
  [1.5e-7, 8],
  [1e21, 0],
  [Number.POSITIVE_INFINITY, 0],
])('%d has %d decimals', (value, decimals) => {
  expect(decimalsOf(value)).toBe(decimals);
});

test('rounding leaves neither dust nor a negative zero', () => {
  expect(roundTo(0.1 + 0.2, 1)).toBe(0.3);
  // `toBe` tells -0 from 0, so this fails without the final addition in `roundTo`.
  expect(roundTo(-0.04, 1)).toBe(0);
  // `toFixed` throws above 100 digits, so `roundTo` has to cap the 400.
  expect(roundTo(0.5, 400)).toBe(0.5);
});

test('the minimum wins where a range is empty', () => {
  expect(clamp(5, 10, 0)).toBe(10);
});

test.each([
  ['20 / 80', [20, 80]],
  ['-1.5', [-1.5]],
  ['20/', undefined],
  ['1/x', undefined],
])('"%s" is the range %j', (text, range) => {
  expect(parseRange(text)).toEqual(range);
});
