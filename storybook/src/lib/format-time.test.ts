/*
 * Checks the wording of moments close to the limits where it changes: minutes, calendar days,
 * years and the week to come. Many expected values are built with the module's own formatters, so
 * those cases hold in whatever locale runs them. Each test starts in Berlin time, and the zone
 * found at the start is put back after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  ago,
  cardTime,
  DAY_MS,
  dateTimeIn,
  dateTimeLong,
  dayName,
  fullDate,
  fullDateYear,
  shortDate,
  shortDateTime,
  shortDateYear,
  soonTime,
  time,
  weekdayTime,
} from '#storybook/src/lib/format-time.ts';

const zone = process.env.TZ;

beforeEach(() => {
  process.env.TZ = 'Europe/Berlin';
});

afterEach(() => {
  // Assigning undefined to an environment variable would store the text "undefined".
  if (zone === undefined) delete process.env.TZ;
  else process.env.TZ = zone;
});

const MINUTE = 60_000;
/**
 * The offset is spelled out because this is parsed before `beforeEach` sets the zone.
 */
const now = Date.parse('2026-03-10T12:00+01:00');

// Minutes are rounded before they are compared: 59.6 becomes 60 and so an hour, while 1439 still
// counts as hours and rounds to 24.
test.each([
  [-5 * MINUTE, 'just now'],
  [20_000, 'just now'],
  [59.4 * MINUTE, '59m ago'],
  [59.6 * MINUTE, '1h ago'],
  [1439 * MINUTE, '24h ago'],
  [1440 * MINUTE, shortDate(now - DAY_MS)],
])('%s ms ago reads "%s"', (passed, words) => {
  expect(ago(now - passed, now)).toBe(words);
});

test.each([
  { at: '2026-03-10T00:00', seen: '2026-03-10T00:01', day: 'Today', card: 'Today at' },
  { at: '2026-03-09T23:59', seen: '2026-03-10T00:01', day: 'Yesterday', card: 'Yesterday at' },
  // The night before had 23 hours: half past midnight less 24 hours is two days back.
  { at: '2026-03-29T12:00', seen: '2026-03-30T00:30', day: 'Yesterday', card: 'Yesterday at' },
  // The night before had 25 hours: half past eleven less 24 hours is still the same day.
  { at: '2026-10-24T12:00', seen: '2026-10-25T23:30', day: 'Yesterday', card: 'Yesterday at' },
])('$at seen at $seen is $day', ({ at, seen, day, card }) => {
  // Without an offset the text means local time, so it is parsed here, once the zone is Berlin.
  const moment = new Date(at);
  expect(dayName(moment, Date.parse(seen))).toBe(day);
  expect(cardTime(moment, Date.parse(seen))).toBe(`${card} ${time(moment)}`);
});

test('older days have their date, and other years their year', () => {
  const thisYear = Date.parse('2026-03-08T12:00');
  const lastYear = Date.parse('2025-12-31T12:00');
  expect(dayName(thisYear, now)).toBe(fullDate(thisYear));
  expect(cardTime(thisYear, now)).toBe(shortDate(thisYear));
  expect(dayName(lastYear, now)).toBe(fullDateYear(lastYear));
  expect(cardTime(lastYear, now)).toBe(shortDateYear(lastYear));
});

test('a coming moment has its weekday when it is more than a day away', () => {
  expect(soonTime(now + DAY_MS, now)).toBe(time(now + DAY_MS));
  // The limit itself still has the bare time; one millisecond more brings the weekday.
  expect(soonTime(now + DAY_MS + 1, now)).toBe(weekdayTime(now + DAY_MS + 1));
  expect(soonTime(now + 7 * DAY_MS, now)).toBe(shortDateTime(now + 7 * DAY_MS));
});

test('times follow the system to another time zone', () => {
  const local = () => new Date(now).toLocaleTimeString(undefined, { timeStyle: 'short' });
  const before = time(now);
  expect(before).toBe(local());

  process.env.TZ = 'Asia/Kolkata';
  // The formatter was made before the zone changed, yet has to follow it: noon in Berlin is 16:30
  // here.
  expect(time(now)).toBe(local());
  expect(time(now)).not.toBe(before);
  expect(dateTimeLong(now)).toContain('GMT+5:30');
  expect(dateTimeIn(now, 'Europe/Berlin')).toContain(before);
});
