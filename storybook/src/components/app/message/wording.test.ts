/*
 * Checks that who names three people before it counts the rest, and that lasting picks the largest
 * unit that fits, with undefined taken as 0.
 */
import { expect, test } from 'vitest';
import { lasting, who } from '#storybook/src/components/app/message/wording.tsx';

test.each([
  ['Ann Bob Eve', 'Ann, Bob, Eve'],
  ['Ann Bob Eve Joe Kim', 'Ann, Bob, Eve and 2 more'],
])('%s are "%s"', (names, expected) => {
  expect(who(names.split(' '))).toBe(expected);
});

test.each([
  [1, '1 minute'],
  [60, '1 hour'],
  [1_440, '1 day'],
  [2_160, '1.5 days'],
  [10_080, '7 days'],
  [undefined, '0 minutes'],
])('%s minutes last "%s"', (minutes, expected) => {
  expect(lasting(minutes)).toBe(expected);
});
