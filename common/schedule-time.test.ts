/*
 * Checks local times against a fixed now, above all around the clock changes in Chicago.
 */
import { expect, test } from 'vitest';
import { nextDay, resolveGroupSchedule } from '#common/schedule-time.ts';

const NOW = Date.parse('2026-03-01T12:00Z');

test('a local time is told with its offset and zone', () => {
  expect(resolveGroupSchedule('2026-03-09T09:30', 'America/Chicago', NOW)).toEqual({
    at: Date.parse('2026-03-09T14:30Z'),
    label: '2026-03-09T09:30-05:00[America/Chicago]',
  });
});

// 02:30 is skipped in March, 01:30 comes twice in November. "utc" fails the pattern,
// "Mars/Olympus" only the lookup. The last case equals NOW, which isn't future enough.
test.each([
  ['2026-03-08T02:30', 'America/Chicago', 'clock change'],
  ['2026-11-01T01:30', 'America/Chicago', 'clock change'],
  ['2026-02-30T10:00', 'UTC', 'valid date'],
  ['2026-13-01T10:00', 'UTC', 'valid date'],
  ['2026-03-09T24:00', 'UTC', 'valid date'],
  ['tomorrow', 'UTC', 'valid date'],
  ['2026-03-09T10:00', 'utc', 'such as'],
  ['2026-03-09T10:00', 'Mars/Olympus', 'valid IANA'],
  ['2026-03-01T12:00', 'UTC', 'future'],
])('%s in %s is refused: %s', (local, zone, why) => {
  expect(() => resolveGroupSchedule(local, zone, NOW)).toThrow(why);
});

// Only the time of the first argument counts. On March 8 the skipped 02:30 becomes 03:30, which is
// 08:30 UTC.
test.each([
  { day: '2026-03-07T12:00Z', at: '2026-03-08T08:30Z', isClear: false },
  { day: '2026-03-08T12:00Z', at: '2026-03-09T07:30Z', isClear: true },
  { day: '2026-10-31T12:00Z', at: '2026-11-01T08:30Z', isClear: true },
])('the day after $day it comes at $at', ({ day, at, isClear }) => {
  const next = nextDay('2026-01-01T02:30', 'America/Chicago', Date.parse(day));
  expect(next).toEqual({ at: Date.parse(at), isClear });
});
