/*
 * These tests pin down slider arithmetic without a DOM: how far a thumb may go, which thumb a
 * press takes, what a key asks for, and how places, values and percentages convert. Each case is
 * plain numbers passed to pure functions, with a shared range builder supplying whatever a case
 * leaves out.
 */
import { describe, expect, test } from 'vitest';
import {
  fractionAlong,
  keyTarget,
  moveThumb,
  percentOf,
  type SliderRange,
  thumbBounds,
  thumbForPress,
  valueAt,
} from '#weftkit/core/components/slider/slider-values.ts';

const range = (given: Partial<SliderRange> = {}): SliderRange => ({
  min: 0,
  max: 100,
  step: 1,
  minStepsBetweenThumbs: 0,
  ...given,
});

// Neighbours limit a thumb, less the gap: with 5 steps of 1, the thumb at 20 stops at 80 - 5 = 75.
// Where the gap doesn't fit, as with 98 + 5 = 103, both bounds collapse to 100. The tenths case
// needs the rounding, since 0.1 + 2 * 0.1 isn't exactly 0.3.
test.each([
  { values: [20, 80], index: 0, bounds: { lower: 0, upper: 80 } },
  { values: [20, 80], index: 1, bounds: { lower: 20, upper: 100 } },
  {
    values: [20, 80],
    index: 0,
    given: { minStepsBetweenThumbs: 5 },
    bounds: { lower: 0, upper: 75 },
  },
  {
    values: [20, 80],
    index: 1,
    given: { minStepsBetweenThumbs: 5 },
    bounds: { lower: 25, upper: 100 },
  },
  {
    values: [98, 99],
    index: 1,
    given: { minStepsBetweenThumbs: 5 },
    bounds: { lower: 100, upper: 100 },
  },
  {
    values: [0.1, 0.9],
    index: 1,
    given: { max: 1, step: 0.1, minStepsBetweenThumbs: 2 },
    bounds: { lower: 0.3, upper: 1 },
  },
])('thumb $index of $values stays within $bounds in $given', ({ values, index, given, bounds }) => {
  expect(thumbBounds(values, index, range(given))).toEqual(bounds);
});

test('a thumb moves to the grid, and a list where nothing moved is the same one', () => {
  const tenths = range({ max: 1, step: 0.1 });
  expect(moveThumb([0], 0, 0.1 + 0.2, tenths)).toEqual([0.3]);
  expect(moveThumb([0], 0, 10, range({ max: 10, step: 3 }))).toEqual([9]);
  const values = [20, 80];
  // 20.4 snaps back to 20, so identity matters here, not equality: a caller can tell by reference
  // that nothing moved.
  expect(moveThumb(values, 0, 20.4, range())).toBe(values);
});

describe('keys', () => {
  const targetOf = (
    key: string,
    value: number,
    given: Partial<Parameters<typeof keyTarget>[1]> = {},
    shiftKey = false,
  ) =>
    keyTarget(
      { key, shiftKey },
      {
        value,
        bounds: { lower: 25, upper: 75 },
        range: range(),
        orientation: 'horizontal',
        rtl: false,
        ...given,
      },
    );

  // From 2.5 an arrow goes to the next grid value instead of adding a whole step. Only Home and
  // End use the thumb's bounds; other targets may lie outside 25 to 75, and moveThumb clamps them
  // later. Right-to-left flips the horizontal arrows of a horizontal slider only.
  test.each([
    { key: 'ArrowRight', value: 2.5, target: 3 },
    { key: 'ArrowLeft', value: 2.5, target: 2 },
    { key: 'PageUp', value: 95, target: 100 },
    { key: 'PageDown', value: 3, target: 0 },
    { key: 'Home', value: 50, target: 25 },
    { key: 'End', value: 50, target: 75 },
    { key: 'ArrowRight', value: 50, given: { rtl: true }, target: 49 },
    { key: 'ArrowUp', value: 50, given: { rtl: true }, target: 51 },
    { key: 'ArrowRight', value: 50, given: { rtl: true, orientation: 'vertical' }, target: 51 },
    { key: 'a', value: 50, target: undefined },
  ] as const)('$key from $value in $given asks for $target', ({ key, value, given, target }) => {
    expect(targetOf(key, value, given)).toBe(target);
  });

  test('Shift makes a large step', () => {
    expect(targetOf('ArrowUp', 50, {}, true)).toBe(60);
  });
});

// At 40, the thumbs at 30 and 50 are equally near, and the first index wins.
test.each([
  { pressed: 48, taken: { index: 1, stack: [1, 2] } },
  { pressed: 52, taken: { index: 2, stack: [1, 2] } },
  { pressed: 50, taken: { index: undefined, stack: [1, 2] } },
  { pressed: 40, taken: { index: 0, stack: [0] } },
  { pressed: 70, taken: { index: 3, stack: [3] } },
])('a press at $pressed on thumbs at 30, 50, 50 and 70 takes $taken', ({ pressed, taken }) => {
  expect(thumbForPress([30, 50, 50, 70], pressed)).toEqual(taken);
});

// Vertical fractions count from the bottom: (50 + 400 - 150) / 400 = 0.75. A box without width
// would divide by zero, so it gives 0.
test('places along the track are values, and back', () => {
  const box = { left: 100, top: 50, width: 200, height: 400 };
  const point = { x: 150, y: 150 };
  expect(fractionAlong(point, box)).toBe(0.25);
  expect(fractionAlong(point, box, { rtl: true })).toBe(0.75);
  expect(fractionAlong(point, box, { vertical: true })).toBe(0.75);
  expect(fractionAlong({ x: 0, y: 0 }, box)).toBe(0);
  expect(fractionAlong(point, { ...box, width: 0 })).toBe(0);

  expect(valueAt(0.25, range({ min: 20 }))).toBe(40);
  expect(percentOf(1, range({ max: 3 }))).toBe(33.3333);
  expect(percentOf(5, range({ max: 0 }))).toBe(0);
});
