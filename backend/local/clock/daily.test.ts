/*
 * Pins down when a daily time comes next, above all on the two nights when Oslo changes its
 * clocks, and which names pass as time zones.
 */
import { expect, test } from 'vitest';
import { isTimeZone, nextTime } from '#backend/local/clock/daily.ts';

// The start itself never counts: 07:30 in Oslo is 05:30Z in July, so from exactly 05:30Z the next
// one is a day later.
test.each([
  { name: 'today', after: '2026-07-01T05:00Z', time: '07:30', next: '2026-07-01T05:30Z' },
  { name: 'tomorrow', after: '2026-07-01T05:30Z', time: '07:30', next: '2026-07-02T05:30Z' },
  // Clocks go from 02:00 to 03:00, then from 03:00 to 02:00.
  { name: 'later', after: '2026-03-28T12:00Z', time: '02:30', next: '2026-03-29T01:30Z' },
  { name: 'as ever', after: '2026-03-29T01:30Z', time: '02:30', next: '2026-03-30T00:30Z' },
  { name: 'first', after: '2026-10-24T12:00Z', time: '02:30', next: '2026-10-25T00:30Z' },
  { name: 'only once', after: '2026-10-25T00:30Z', time: '02:30', next: '2026-10-26T01:30Z' },
])('a daily time comes $name', ({ after, time, next }) => {
  const daily = { time, time_zone: 'Europe/Oslo' };
  expect(nextTime(daily, Date.parse(after))).toBe(Date.parse(next));
});

test('knows time zones', () => {
  const known = ['Asia/Tokyo', 'UTC', 'Mars/Olympus', 'PST', ''].filter(isTimeZone);
  expect(known).toEqual(['Asia/Tokyo', 'UTC']);
  // "PST" fails `isTimeZone` but still works by its long name: noon there is 19:00Z in July.
  const noon = { time: '12:00', time_zone: 'PST' };
  expect(nextTime(noon, Date.parse('2026-07-01T00:00Z'))).toBe(Date.parse('2026-07-01T19:00Z'));
});
