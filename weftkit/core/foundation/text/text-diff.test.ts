import { expect, test } from 'vitest';
import { textDiff } from '#weftkit/core/foundation/text/text-diff.ts';

test.each([
  { before: 'abc', after: 'abXc', range: { start: 2, end: 2 }, inserted: 'X' },
  { before: 'aaa', after: 'aa', range: { start: 2, end: 3 }, inserted: '' },
  { before: 'abc', after: 'abc', range: { start: 3, end: 3 }, inserted: '' },
  { before: 'one two', after: 'one 2', range: { start: 4, end: 7 }, inserted: '2' },
])('"$before" becomes "$after" by "$inserted" at $range', ({ before, after, ...diff }) => {
  expect(textDiff(before, after)).toEqual(diff);
});
