/*
 * Checks that a full selection refuses a newcomer, and accepts one after somebody was taken out.
 */
import { expect, test } from 'vitest';
import { togglePicked } from '#storybook/src/components/app/people/pickable-people.tsx';

test('a picker takes no more than fit, and gives room for others', () => {
  expect(togglePicked(['a', 'b'], 'c', 2)).toEqual(['a', 'b']);
  expect(togglePicked(togglePicked(['a', 'b'], 'a', 2), 'c', 2)).toEqual(['b', 'c']);
});
