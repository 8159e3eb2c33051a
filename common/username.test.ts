/*
 * Checks that accents go but their letters stay, and that nothing may remain.
 */
import { expect, test } from 'vitest';
import { username } from '#common/username.ts';

test.each([
  [' Zoë van Dyke!', 'zoevandyke'],
  ['A.B_c-9', 'a.b_c-9'],
  ['名前', ''],
])('the typed name "%s" becomes "%s"', (typed, name) => {
  expect(username(typed)).toBe(name);
});
