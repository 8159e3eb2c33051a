/*
 * Checks what a query leaves of list data and in which order, and the smaller steps beneath it.
 * The table of cases goes through `filterData` as a whole, with groups, separators and ranking.
 * The tests after it take scoring, text matching and the parsing of the attribute one at a time.
 * They share constants and change none of them.
 */
import { expect, test } from 'vitest';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type { ListFilter } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import {
  filterAttribute,
  filterData,
  itemScore,
  textMatches,
} from '#weftkit/core/foundation/lists/search/filter.ts';
import { fuzzyFilter } from '#weftkit/core/foundation/text/fuzzy.ts';

const line = { type: 'separator' } as const;
const groupOf = (...items: string[]) => ({ type: 'group', label: 'Group', items }) as const;

/**
 * `left` is the whole expected result. In the first case the leading line has nothing kept before
 * it and goes, the lines around "b" shrink to the last one, which lands before "ban", and the
 * trailing line finds no entry to precede.
 */
const cases: {
  name: string;
  data: ListData;
  query: string;
  filter?: ListFilter;
  rank?: boolean;
  left: ListData;
}[] = [
  {
    name: 'keeps one separator between entries',
    data: [line, 'an', line, 'b', line, line, 'ban', line],
    query: 'an',
    left: ['an', line, 'ban'],
  },
  {
    name: 'keeps what matches of a group',
    data: [groupOf('pear'), line, groupOf('apple', 'plum', 'pear')],
    query: 'pl',
    left: [groupOf('apple', 'plum')],
  },
  {
    name: 'puts the best first, in groups too, without separators',
    data: ['reset', line, groupOf('unset', 'set up', 'set'), 'test'],
    query: 'set',
    filter: fuzzyFilter,
    rank: true,
    left: [groupOf('set', 'set up', 'unset'), 'reset'],
  },
  {
    name: 'leaves separators where the order holds',
    data: ['set', line, 'beset', 'unset', 'x'],
    query: 'set',
    filter: fuzzyFilter,
    rank: true,
    left: ['set', line, 'beset', 'unset'],
  },
];

// Compares by structure, because filtering builds new arrays and new group objects.
test.each(cases)('a query $name', ({ data, query, filter = 'contains', rank = false, left }) => {
  expect(filterData(data, query, filter, { rank })).toEqual(left);
});

test('without a query or a filter, the data stays the very same', () => {
  const data = ['b', line, 'a'];
  // Two spaces count as no query. `toBe` asks for the same array, not an equal copy.
  expect(filterData(data, '  ', fuzzyFilter, { rank: true })).toBe(data);
  expect(filterData(data, 'a', false)).toBe(data);
  expect(filterData(data, 'a', undefined)).toBe(data);
});

test.each([
  { answer: -3, score: 0 },
  { answer: Number.NaN, score: 0 },
  { answer: 0.4, score: 0.4 },
  { answer: 'yes', score: 1 },
  { answer: undefined, score: 0 },
])('a filter that answers $answer scores $score', ({ answer, score }) => {
  // The item and query don't matter here, as the filter ignores both. Numbers below 0 and NaN
  // become 0, and other answers count by their truthiness.
  expect(itemScore({ value: 1, label: 'One' }, 'o', () => answer)).toBe(score);
});

test('texts match without case, accents and leading spaces', () => {
  expect(textMatches('  Bär', 'ba', 'startsWith')).toBe(true);
  // "ba" begins the second word, at index 4, but `startsWith` looks only at the first letter after
  // leading spaces.
  expect(textMatches('foo bar', 'ba', 'startsWith')).toBe(false);
  expect(textMatches('foo bar', ' BÁR ', 'contains')).toBe(true);
  // The label "One" lacks "fir", so the keyword "first" alone makes the match.
  expect(itemScore({ value: 1, label: 'One', keywords: ['first'] }, 'fir', 'contains')).toBe(1);
});

test('an attribute names a mode, or none', () => {
  const read = filterAttribute(['contains', 'startsWith'], 'contains');
  expect([null, 'false', 'startsWith', 'anything'].map(read)).toEqual([
    undefined,
    false,
    'startsWith',
    'contains',
  ]);
});
