/*
 * Checks how a search is read and matched, without a browser: the filters in a query, the bounds
 * of a day in a time zone, and the words of a text. The current time is passed in, so words like
 * `today` give fixed results.
 */
import { expect, test } from 'vitest';
import { day } from '#common/search/day.ts';
import { hasAllWords } from '#common/search/has-all-words.ts';
import { parseSearch, type SearchQuery } from '#common/search/parse-search.ts';

const HOUR = 3_600_000;
/**
 * Months count from 0, so this is noon UTC on 28 October 2026.
 */
const NOW = Date.UTC(2026, 9, 28, 12);

// `after:2026-03-10` starts on the 11th, as the named day itself is left out. Impossible dates and
// empty names are dropped, and `xfrom:` stays plain text.
test.each<[string, Partial<SearchQuery>]>([
  ['from:@Ann hello  has:images', { text: 'hello', from: ['ann'], has: ['image'] }],
  ['hello has:video during:2026-02-30 from:@', { text: 'hello' }],
  ['x FROM:bob xfrom:eve', { text: 'x xfrom:eve', from: ['bob'] }],
  [
    'from:"Ada Lovelace" in:#general mentions:@"Bo B" hi',
    {
      text: 'hi',
      from: ['ada lovelace'],
      in: ['general'],
      mentions: ['bo b'],
    },
  ],
  ['before:2026-03-10', { before: Date.UTC(2026, 2, 10) }],
  ['after:2026-03-10', { after: Date.UTC(2026, 2, 11) }],
  [
    'during:today before:yesterday',
    { after: Date.UTC(2026, 9, 28), before: Date.UTC(2026, 9, 27) },
  ],
])('"%s" reads as it is meant', (raw, expected) => {
  const blank = { text: '', from: [], in: [], mentions: [], has: [] };
  expect(parseSearch(raw, 0, NOW)).toEqual({ ...blank, ...expected });
});

// Named zones have days of 23 or 25 hours when clocks change; a number is a fixed offset, so its
// days have 24.
test.each([
  ['2026-03-08', 'America/Chicago', 23],
  ['2026-11-01', 'America/Chicago', 25],
  ['2026-03-08', 300, 24],
  // Its clocks go from midnight to one.
  ['2026-04-24', 'Africa/Cairo', 23],
  ['2026-10-28', -330, 24],
])('the day %s in %s has %i hours', (date, zone, hours) => {
  const found = day(date, zone, NOW);
  expect(((found?.end ?? 0) - (found?.start ?? 0)) / HOUR).toBe(hours);
});

test('a day begins where the person is', () => {
  // 20:00 UTC is already 05:00 on the 29th in Tokyo, a day that began at 15:00 UTC.
  expect(day('today', 'Asia/Tokyo', Date.UTC(2026, 9, 28, 20))?.start).toBe(
    Date.UTC(2026, 9, 28, 15),
  );
  // Offsets count minutes behind UTC, so -330 is five and a half hours ahead.
  expect(day('2026-10-28', -330, NOW)?.start).toBe(Date.UTC(2026, 9, 27, 18, 30));
  expect(day('today', 'Nowhere/Land', NOW)).toBeUndefined();
  expect(day('tomorrow', 0, NOW)).toBeUndefined();
});

// Only the last word may be unfinished: `te` finds `tests`, but `uni` in front doesn't find
// `unicode`. A query without any words matches everything.
test.each([
  ['Ünïcode tests', 'unicode te', true],
  ['unicode tests', 'uni tests', false],
  ['Café-Bar 2', 'bar cafe 2', true],
  ['anything', ' !', true],
])('"%s" has all words of "%s": %s', (text, query, has) => {
  expect(hasAllWords(text, query)).toBe(has);
});
