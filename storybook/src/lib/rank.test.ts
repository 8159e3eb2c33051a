/*
 * Pins the score that each way of matching earns in `rank`, and the order that `ranked` makes of
 * those scores.
 */
import { expect, test } from 'vitest';
import { rank, ranked } from '#storybook/src/lib/rank.ts';

// "work" scores only through the second keyword, "Workshop". "lgen" fails because the one "l" of
// "general" is its last letter, so no "g" follows.
test.each([
  ['', 'general', 1],
  ['#', 'general', 1],
  ['# GENERAL', 'general', 1],
  ['gen', 'general', 0.9],
  ['lib', 'tool-library', 0.8],
  ['ener', 'general', 0.6],
  ['work', 'general', 0.3],
  ['gnrl', 'general', 0.1],
  ['lgen', 'general', 0],
])('"%s" finds %s at %d', (search, name, score) => {
  expect(rank(search, [name, 'Workshop'])).toBe(score);
});

test('rows that fit alike keep their order', () => {
  const names = ['anna', 'mann', 'ann', 'annie'];
  expect(ranked(names, 'ann', (name) => [name])).toEqual(['ann', 'anna', 'annie', 'mann']);
  // `toBe` asks for the very same array: without a search nothing is copied.
  expect(ranked(names, '', (name) => [name])).toBe(names);
});
