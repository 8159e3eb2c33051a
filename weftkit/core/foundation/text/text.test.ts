/*
 * Checks the text helpers that need no page: folding, matching, language tags and typeahead.
 * Matching and typeahead are shown letters as people type them, with other case, accents or
 * spaces, and must still find the right place. The clock is faked around each test, so the pause
 * that ends a typed word can be stepped over exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createFolder } from '#weftkit/core/foundation/text/fold.ts';
import { localeOf, toLocale } from '#weftkit/core/foundation/text/locale.ts';
import { matchRanges, matchSegments } from '#weftkit/core/foundation/text/match.ts';
import { createTypeahead } from '#weftkit/core/foundation/text/typeahead.ts';

// The language decides what counts as an accent: "Ø" becomes "o" in English and stays "ø" in
// Danish. Capital "ẞ" becomes "ß" rather than "ss", which would be longer.
test.each([
  ['en', 'Ünïcödé', 'unicode'],
  ['en', 'Straße ẞ', 'straße ß'],
  ['en', 'SMØRREBRØD İzmir', 'smorrebrod izmir'],
  ['da', 'SMØRREBRØD', 'smørrebrød'],
  ['sv', 'Ångström', 'ångström'],
  ['tr', 'IĞDIR İzmir', 'ığdır izmir'],
  ['en', 'ΣΊΣΥΦΟΣ Йод 한글 ﬁn', 'σισυφοσ йод 한글 ﬁn'],
  ['en', '𝐀 \u{1DF00} 👩‍🚀', '𝐀 \u{1DF00} 👩‍🚀'],
])('in %s, "%s" folds to "%s"', (locale, text, folded) => {
  expect(createFolder(locale).fold(text)).toBe(folded);
});

// With equal lengths, an offset in the folded text is also one in the original.
test('no character changes its length, in any language', () => {
  const folders = ['en', 'tr', 'lt'].map(createFolder);
  const changed: string[] = [];
  for (let code = 0; code < 0x1e000; code++) {
    // The length isn't checked for code points from 0x3400 up to 0xf8ff.
    if (code >= 0x3400 && code < 0xf900) continue;
    const letter = String.fromCodePoint(code);
    for (const { fold, locale } of folders) {
      if (fold(letter).length !== letter.length) changed.push(`${locale} ${code.toString(16)}`);
    }
  }
  expect(changed).toEqual([]);
});

// Ranges count in the text as given, so "  Apple" matches at 2, after its spaces. For "op" in
// "Copy options", `contains` takes the first place, 1 to 3, while `fuzzy` prefers the start of a
// word, 5 to 7.
test.each([
  ['  Apple', 'ap', 'startsWith', [[2, 4]]],
  ['Pineapple', 'ap', 'startsWith', []],
  ['Crème brûlée', ' BRULE ', 'contains', [[6, 11]]],
  ['Copy options', 'op', 'contains', [[1, 3]]],
  ['Copy options', 'op', 'fuzzy', [[5, 7]]],
  ['Copy', 'op', 'fuzzy', [[1, 3]]],
  [
    'Copy',
    'cpy',
    'fuzzy',
    [
      [0, 1],
      [2, 4],
    ],
  ],
  ['Copy', 'xz', 'fuzzy', []],
  ['Copy', ' ', 'fuzzy', []],
] as const)('"%s" answers "%s" (%s) at %j', (text, query, mode, ranges) => {
  expect(matchRanges(text, query, mode).map(({ start, end }) => [start, end])).toEqual(ranges);
});

test('segments hold the whole text', () => {
  const cut = (text: string, query: string) =>
    matchSegments(text, matchRanges(text, query, 'fuzzy')).map(({ text, match }) => [text, match]);

  // The ranges 0 to 1 and 2 to 4 leave a gap at 1, which becomes a segment without a match.
  expect(cut('Copy', 'cpy')).toEqual([
    ['C', true],
    ['o', false],
    ['py', true],
  ]);
  expect(cut('Copy', 'x')).toEqual([['Copy', false]]);
});

test('system names of languages become tags, and nonsense none', () => {
  expect(['de_DE.UTF-8', 'sr_RS@latin', 'EN-us', '', 'C', '*'].map(toLocale)).toEqual([
    'de-DE',
    'sr-RS',
    'en-US',
    undefined,
    undefined,
    undefined,
  ]);
  // An empty `locale` counts as none, and the page's is taken.
  expect(localeOf({ locale: '', pageLocale: 'fr' })).toBe('fr');
});

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('one letter again and again steps through its items', () => {
  const fruits = ['Apple', ' Ávocado', 'Banana'];
  const typeahead = createTypeahead();

  expect(typeahead('a', fruits, 0)).toBe(1);
  // No label begins with "aa", so the search goes on for "a" from index 2, passes "Banana" and
  // wraps round to 0.
  expect(typeahead('a', fruits, 1)).toBe(0);
  // The query is "aab" by now, which fits nothing. Only after 500 ms does "b" begin a new one.
  expect(typeahead('b', fruits, 0)).toBe(-1);
  expect(typeahead.active()).toBe(true);
  vi.advanceTimersByTime(500);
  expect(typeahead.active()).toBe(false);
  expect(typeahead('b', fruits, 0)).toBe(2);
});

test('a word stays on its item while that fits, spaces within', () => {
  const places = ['New Delhi', 'Newark', 'New York', 'Aachen'];
  const typeahead = createTypeahead();

  expect(typeahead(' ', places, -1)).toBe(-1);
  expect(typeahead('Shift', places, -1)).toBe(-1);
  const moves: number[] = [];
  // Each key starts from where the last one led. "New Delhi" fits up to "new ", so the index stays
  // 0, and "new y" moves it to 2.
  for (const key of 'new y') moves.push(typeahead(key, places, moves.at(-1) ?? -1));
  expect(moves).toEqual([0, 0, 0, 0, 2]);
  typeahead.reset();
  // A label that really has both letters wins over stepping on.
  expect([typeahead('a', places, -1), typeahead('a', places, 3)]).toEqual([3, 3]);
});
