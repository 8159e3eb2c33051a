/*
 * Checks in tables how a trigger is found before the caret, which queries are valid, and where a
 * dismissed trigger goes after an edit. The text of a row ends at the caret, since the search runs
 * backwards from its last character. A new edge case is a new row.
 */
import { expect, test } from 'vitest';
import {
  findTriggerMatch,
  isValidQuery,
  mapDismissed,
} from '#weftkit/core/components/trigger-menu/trigger-match.ts';
import type { TriggerRule } from '#weftkit/core/components/trigger-menu/trigger-rules.ts';

/**
 * Leaves everything but the character to the defaults: a word boundary, no spaces, and at most 50
 * characters in the query.
 */
const mention: TriggerRule = { char: '@' };

test.each<{ text: string; offset?: number; rules?: TriggerRule[]; found: string | undefined }>([
  { text: 'hi @al', found: '@al at 3' },
  { text: 'x@al', found: undefined },
  { text: '(@al', found: '@al at 1' },
  { text: '\uFFFC@', found: '@ at 1' },
  { text: '@a @b', found: '@b at 3' },
  { text: '@a b', found: undefined },
  { text: '@Zoë-1.2', found: '@Zoë-1.2 at 0' },
  { text: '@𝒶', found: '@𝒶 at 0' },
  { text: '＠bo', found: '@bo at 0' },
  { text: `@${'a'.repeat(50)}`, found: `@${'a'.repeat(50)} at 0` },
  { text: `@${'a'.repeat(51)}`, found: undefined },
  { text: '@al', offset: 4, found: undefined },
  { text: 'x@al', rules: [{ char: '@', boundary: 'anywhere' }], found: '@al at 1' },
  { text: '/me', rules: [{ char: '/', boundary: 'start' }], found: '/me at 0' },
  { text: 'a /me', rules: [{ char: '/', boundary: 'start' }], found: undefined },
  { text: 'a\n/me', rules: [{ char: '/', boundary: 'line' }], found: '/me at 2' },
  { text: 'a /me', rules: [{ char: '/', boundary: 'line' }], found: undefined },
  { text: '@a', rules: [{ char: '' }], found: undefined },
  { text: '@Ada Lo', rules: [{ char: '@', spaces: true }], found: '@Ada Lo at 0' },
  { text: '@@x', rules: [{ char: '@@' }, mention], found: '@@x at 0' },
])('"$text" leads to $found', ({ text, offset = 0, rules = [mention], found }) => {
  // The trigger comes from the rule and the query from the text, which is why a full-width sign is
  // reported as a plain "@".
  const { match } = findTriggerMatch(text, offset, rules) ?? {};
  expect(match && `${match.trigger}${match.query} at ${match.start}`).toBe(found);
});

test.each([
  { query: 'a b', spaces: 2, valid: true },
  { query: 'a b ', spaces: 2, valid: true },
  { query: 'a b c', spaces: 2, valid: false },
  { query: 'a  b', spaces: true, valid: false },
  { query: ' a', spaces: true, valid: false },
  { query: 'a\nb', spaces: true, valid: false },
  { query: 'a b', spaces: 0, valid: false },
])('"$query" may be typed with $spaces spaces: $valid', ({ query, spaces, valid }) => {
  // With its `g` flag the pattern keeps its position between tests, so "a b" would fail at "b" if
  // the flag weren't dropped. A trailing space opens no new word: "a b " still counts two.
  expect(isValidQuery(query, { char: '@', spaces, pattern: /\w/g })).toBe(valid);
});

test.each([
  { edit: 'before it', range: { start: 0, end: 1 }, inserted: 3, left: [6, 9] },
  { edit: 'over the trigger', range: { start: 4, end: 5 }, inserted: 1, left: undefined },
  { edit: 'in the query', range: { start: 6, end: 6 }, inserted: 2, left: [4, 9] },
  { edit: 'over the whole query', range: { start: 5, end: 7 }, inserted: 0, left: [4, 5] },
  { edit: 'behind it', range: { start: 9, end: 9 }, inserted: 1, left: [4, 7] },
])('a dismissed trigger after an edit $edit', ({ range, inserted, left }) => {
  // The range holds one character of trigger and two of query. Writing 3 characters over 1 before
  // it moves both ends by 2, to 6 and 9. Deleting 5 to 7 leaves the trigger alone, at 4 to 5.
  const moved = mapDismissed({ trigger: '@', start: 4, end: 7 }, range, inserted);
  expect(moved && [moved.start, moved.end]).toEqual(left);
});
