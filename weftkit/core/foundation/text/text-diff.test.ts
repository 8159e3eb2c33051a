/*
 * Checks that `textDiff` gives one replaced range, counted in the old text, and what was inserted
 * there.
 */
import { expect, test } from 'vitest';
import { textDiff } from '#weftkit/core/foundation/text/text-diff.ts';

// Any letter of "aaa" could be the lost one; the last is expected. Equal texts give an empty range
// at their end.
test.each([
  { before: 'abc', after: 'abXc', range: { start: 2, end: 2 }, inserted: 'X' },
  { before: 'aaa', after: 'aa', range: { start: 2, end: 3 }, inserted: '' },
  { before: 'abc', after: 'abc', range: { start: 3, end: 3 }, inserted: '' },
  { before: 'one two', after: 'one 2', range: { start: 4, end: 7 }, inserted: '2' },
])('"$before" becomes "$after" by "$inserted" at $range', ({ before, after, ...diff }) => {
  expect(textDiff(before, after)).toEqual(diff);
});

// "X" occurs nowhere else, so only one answer fits.
test.each([0, 1, 511, 512, 513, 1024, 1500, 3000])('a long text differs at %i alone', (at) => {
  const before = 'ab'.repeat(1500);
  const after = `${before.slice(0, at)}X${before.slice(at)}`;
  const range = { start: at, end: at };
  expect(textDiff(before, after)).toEqual({ range, inserted: 'X' });
  expect(textDiff(after, before)).toEqual({ range: { start: at, end: at + 1 }, inserted: '' });
});
