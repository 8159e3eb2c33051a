/*
 * Checks that initials come from the first and last words with a letter or digit, and that a tint
 * follows from the id.
 */
import { expect, test } from 'vitest';
import { initials } from '#storybook/src/lib/look/initials.ts';
import { tint } from '#storybook/src/lib/look/tint.ts';

test.each([
  ['Ada Lovelace', 'AL'],
  ['  juan carlos de la cruz ', 'JC'],
  ['ada', 'A'],
  ['(Bob) [away]', 'BA'],
  ['Zoë 🦊', 'Z'],
  ['يوسف حداد', 'ي\u200cح'],
  ['👩‍🚀✨', '👩‍🚀'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, expected) => {
  expect(initials(name)).toBe(expected);
});

test('a tint belongs to an id', () => {
  expect(tint('u1')).toBe(tint('u1'));
  // Hues are a hash modulo 360, so other pairs may coincide.
  expect(tint('u1')).not.toBe(tint('u2'));
  expect(tint('u1')).toMatch(/^oklch\(/);
});
