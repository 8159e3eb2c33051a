/*
 * Checks what is offered for the word being typed, and how a pick is put into the text. `offered`
 * joins `lastWord` and `suggest` as a caller would, with fixed names and a fixed time.
 */
import { expect, test } from 'vitest';
import { complete, lastWord, suggest } from '#storybook/src/lib/suggest-search.ts';

/**
 * Months count from 0, so this is 28 October, and a week earlier gives the 2026-10-21 expected
 * below.
 */
const NOW = Date.UTC(2026, 9, 28, 12);

const names = {
  people: ['ann', 'Anna Bell', 'bob', 'bob'],
  channels: ['general', 'The "old" boats'],
};
const offered = (text: string) =>
  suggest(text, lastWord(text), names, NOW).items.map(({ value }) => value);

test('the field offers filters, then their values', () => {
  expect(offered('')).toHaveLength(7);
  expect(offered('fr')).toEqual(['from:']);
  expect(offered('hello ')).toEqual([]);
  expect(offered('hello f')).toEqual(['from:']);
  expect(offered('from:')).toEqual(['from:ann', 'from:"Anna Bell"', 'from:bob']);
  // "ann" is missing because it is already typed in full, whatever its case.
  expect(offered('from:@ANN')).toEqual(['from:"Anna Bell"']);
  expect(offered('x from:"anna b')).toEqual(['from:"Anna Bell"']);
  expect(offered('in:the')).toEqual(['in:"The ”old” boats"']);
  expect(offered('During:')).toEqual(['during:today', 'during:yesterday', 'during:2026-10-21']);
});

test('what was picked takes the place of the word being typed', () => {
  const text = 'x from:"anna b';
  expect(complete(text, lastWord(text), 'from:"Anna Bell"')).toBe('x from:"Anna Bell" ');
  // A filter gets no blank after it, so that its value can follow at once.
  expect(complete('hello f', 'f', 'from:')).toBe('hello from:');
});
