/*
 * Checks how values land on a grid of steps and move along it, at the bounds, beside the grid and
 * without any grid. The tables give only what differs from a range of 0 to 100 in steps of 1, and
 * compare exactly, so leftover floating-point dust fails a case.
 */
import { expect, test } from 'vitest';
import {
  maxOnGrid,
  type StepRange,
  snapToStep,
  stepOnGrid,
  stepValue,
} from '#weftkit/core/foundation/number/steps.ts';

const range = (given: Partial<StepRange>): StepRange => ({ min: 0, max: 100, step: 1, ...given });
const UNBOUNDED = { min: Number.NEGATIVE_INFINITY, max: Number.POSITIVE_INFINITY };

// From 0.1 to 0.3 the division gives slightly less than 2 steps. Without the rounding in
// `placeOf`, the floor would make it 1 and the top 0.2.
test.each([
  { given: { max: 10, step: 3 }, top: 9 },
  { given: { min: 0.1, max: 0.3, step: 0.1 }, top: 0.3 },
  { given: { max: 10, step: 0 }, top: 10 },
  { given: UNBOUNDED, top: Number.POSITIVE_INFINITY },
])('the last value of $given is $top', ({ given, top }) => {
  expect(maxOnGrid(range(given))).toBe(top);
});

// A grid starts at its minimum: 7 lies 1.2 steps of 5 above 1, which rounds to 1 step and gives 6.
test.each([
  { value: 0.1 + 0.2, given: { step: 0.1 }, snapped: 0.3 },
  { value: 2.5, given: {}, snapped: 3 },
  { value: 10, given: { max: 10, step: 3 }, snapped: 9 },
  { value: 7, given: { min: 1, step: 5 }, snapped: 6 },
  { value: 104.4, given: { step: 0 }, snapped: 100 },
])('$value snaps to $snapped in $given', ({ value, given, snapped }) => {
  expect(snapToStep(value, range(given))).toBe(snapped);
});

// From 7, at place 1.4 in steps of 5, going up starts at the floor: 1 + 2 = 3 steps, so 15.
test.each([
  { value: 2.5, steps: 1, given: {}, next: 3 },
  { value: 2.5, steps: -1, given: {}, next: 2 },
  { value: 7, steps: 2, given: { step: 5 }, next: 15 },
  { value: 0.3, steps: 1, given: { step: 0.1 }, next: 0.4 },
  { value: 99, steps: 5, given: {}, next: 100 },
  { value: -3, steps: -1, given: UNBOUNDED, next: -4 },
])('$steps steps from $value in $given give $next', ({ value, steps, given, next }) => {
  expect(stepValue(value, steps, range(given))).toBe(next);
});

test('moves are plain, small or large', () => {
  const fives = range({ step: 5, smallStep: 0.5 });
  expect(stepOnGrid(10, { direction: 1, size: 'large' }, fives)).toBe(60);
  // 3 - 50 is clamped to 0 before it snaps; the large step defaults to ten steps.
  expect(stepOnGrid(3, { direction: -1, size: 'large' }, fives)).toBe(0);
  expect(stepOnGrid(10, { direction: 1, size: 'small' }, fives)).toBe(10.5);
  // Without a `smallStep`, a small move is a plain one.
  expect(stepOnGrid(10, { direction: 1, size: 'small' }, range({ step: 5 }))).toBe(15);
  expect(stepOnGrid(10, { direction: -1, size: 'large' }, range({ largeStep: 4 }))).toBe(6);
});
