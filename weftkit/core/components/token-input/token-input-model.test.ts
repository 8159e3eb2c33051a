/*
 * Checks the pure functions behind the token input: normal form and ids, cutting and comparing,
 * steps by word and line, and the written form. Most cases build their value with normalizeValue,
 * since the other functions expect that form. New ids come from one counter that the tests share,
 * so the cases compare ids with bounds or with each other, not with an exact number.
 */
import { expect, test } from 'vitest';
import type { NewToken } from '#common/texts/token.ts';
import {
  fromText,
  lineBoundary,
  normalizeValue,
  offsetText,
  removedTokens,
  replaceRange,
  type Segments,
  sameValue,
  sliceValue,
  tokenAt,
  tokensOf,
  toText,
  valueLength,
  wordBoundary,
} from '#weftkit/core/components/token-input/token-input-model.ts';

const team: NewToken = { type: 'channel', value: 'c1', label: 'Team' };

/** What a value says, whatever ids the model gave. */
const withoutIds = (value: Segments) =>
  value.map((segment) => (typeof segment === 'string' ? segment : { ...segment, id: '' }));

test('a value in normal form has no empty or split texts, and no id twice', () => {
  const first = { ...team, id: 't5' };
  // The highest number given is reserved before any id is handed out, so both renewed tokens land
  // above 5: the second t5 because its id is taken, the last because it has none.
  const value = normalizeValue(['a', '', 'b', first, { ...team, id: 't5' }, team]);
  const [text, kept, ...renewed] = value;
  expect(text).toBe('ab');
  expect(kept).toBe(first);
  // A text left among these would become Number(true), which is 1, and fail the check against 5.
  const numbers = renewed.map((token) => Number(typeof token === 'string' || token.id.slice(1)));
  expect(Math.min(...numbers)).toBeGreaterThan(5);
  expect(new Set(numbers).size).toBe(2);
  expect(normalizeValue(value)).toEqual(value);
});

test('ids that were loaded are never given again', () => {
  // Ids of up to fifteen digits raise the counter. The first does; the second has sixteen and
  // leaves it alone, so the next id stays below 1e15.
  normalizeValue([
    { ...team, id: 't4000' },
    { ...team, id: 't1234567890123456' },
  ]);
  const [token] = tokensOf(normalizeValue([team]));
  const number = Number(token?.id.slice(1));
  expect(number).toBeGreaterThan(4000);
  expect(number).toBeLessThan(1e15);
});

test('letters that nobody sees and foreign line ends are lost on the way in', () => {
  expect(normalizeValue(['a\u200Bb\r\nc\rd', '\u200B', team, '\u200B'])).toEqual([
    'ab\nc\nd',
    expect.objectContaining(team),
  ]);
});

test('a token counts as one character wherever a value is cut, changed or read', () => {
  const value = normalizeValue(['ab', team, 'cd']);
  const [token] = tokensOf(value);
  expect(valueLength(value)).toBe(5);
  expect(offsetText(value)).toBe('ab\uFFFCcd');
  expect(tokenAt(value, 2)).toBe(token);
  expect(tokenAt(value, 3)).toBeUndefined();
  expect(sliceValue(value, 1, 3)).toEqual(['b', token]);
  const without = replaceRange(value, { start: 2, end: 3 }, ['-']);
  expect(without).toEqual(['ab-cd']);
  expect(removedTokens(value, without)).toEqual([token]);
  expect(sameValue(value, [...value])).toBe(true);
  expect(sameValue(value, ['ab', { ...team, id: token?.id ?? '', data: {} }, 'cd'])).toBe(false);
});

// Each list is one walk: a step leads to the next entry, and the last entry stays where it is. In
// the second row the step from 2 crosses both blanks and stops at 4, before the token.
test.each([
  { by: wordBoundary, text: ['ab cd', team], steps: [0, 2, 5, 6] },
  { by: wordBoundary, text: ['ab  ', team, 'c'], steps: [0, 2, 4, 5, 6] },
  { by: wordBoundary, text: ['ab\ncd'], steps: [0, 2, 3, 5] },
  { by: lineBoundary, text: ['ab\ncd'], steps: [0, 2, 3, 5] },
])('steps of $by.name lead through $text', ({ by, text, steps }) => {
  const value = normalizeValue(text);
  for (const [index, from] of steps.entries()) {
    expect(by(value, from, 1)).toBe(steps[index + 1] ?? from);
  }
});

test.each([
  { by: wordBoundary, steps: [6, 3, 0] },
  { by: lineBoundary, steps: [6, 0] },
])('$by.name leads back to the start', ({ by, steps }) => {
  const value = normalizeValue(['ab cd ']);
  for (const [index, from] of steps.entries()) {
    expect(by(value, from, -1)).toBe(steps[index + 1] ?? 0);
  }
  expect(lineBoundary(normalizeValue(['ab\ncd']), 3, -1)).toBe(2);
});

test('a token reads as a link', () => {
  expect(toText(normalizeValue([team]))).toBe('[@Team](channel:c1)');
});

// The first text ends in one backslash, which has to be doubled in writing, or it would escape the
// link after it.
test.each([
  { text: ['a \\', team] },
  { text: ['a \\\\', team, '[@Team](channel:c1)'] },
  { text: ['\\\\[@x', team, '\\[@Team](channel:c1)\\'] },
  { text: [{ ...team, label: 'a [b] \\c\n', value: '(1) \\' }] },
])('what is written as text reads back: $text', ({ text }) => {
  const value = normalizeValue(text);
  expect(withoutIds(fromText(toText(value)))).toEqual(withoutIds(value));
});
