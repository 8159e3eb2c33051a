/*
 * Checks how a text is cut into growing pieces for typing, including the shortest and the capped
 * case.
 */
import { expect, test } from 'vitest';
import { typing } from '#storybook/src/components/app/bot-setup/draft-values.ts';

// For 100 letters, two at a time would need 50 steps; the cap of 18 makes each about 5.6 letters,
// rounded up to 6, 12 and 17.
test.each([
  { length: 0, frames: 1, first: [0] },
  { length: 5, frames: 3, first: [2, 4, 5] },
  { length: 34, frames: 17, first: [2, 4, 6] },
  { length: 100, frames: 18, first: [6, 12, 17] },
])('$length letters are typed in $frames steps', ({ length, frames, first }) => {
  const text = 'x'.repeat(length);
  const steps = typing(text);
  expect(steps).toHaveLength(frames);
  expect(steps.slice(0, 3).map((step) => step.length)).toEqual(first);
  expect(steps.at(-1)).toBe(text);
});
