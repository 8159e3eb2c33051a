import { Temporal } from 'temporal-polyfill';

/** Once a day, at a time of day such as "07:30" in a time zone such as "Europe/Oslo". */
export type Daily = { time: string; time_zone: string };

/**
 * When that comes next, in epoch milliseconds: once on each day, also where clocks change. A time
 * that a day leaves out comes an hour later, of one that it has twice the first counts.
 */
export function nextTime({ time, time_zone }: Daily, after: number): number {
  const timeZone = isTimeZone(time_zone) ? time_zone : longName(time_zone);
  const now = Temporal.Instant.fromEpochMilliseconds(after).toZonedDateTimeISO(timeZone);
  const on = (day: Temporal.PlainDate) =>
    day.toZonedDateTime({ timeZone, plainTime: time }).epochMilliseconds;
  const today = now.toPlainDate();
  return on(today) > after ? on(today) : on(today.add({ days: 1 }));
}

/** Bots could once set "PST" and the like, which only the system knows. */
const longName = (timeZone: string): string =>
  new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone;

export function isTimeZone(name: string): boolean {
  try {
    Temporal.Now.zonedDateTimeISO(name);
    return true;
  } catch {
    return false;
  }
}
