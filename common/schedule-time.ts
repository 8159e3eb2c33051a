/** When a request is to go out, in the words and by the clocks of whoever schedules it. */
import { Temporal } from 'temporal-polyfill';

const LOCAL = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}$/;
const ZONE = /^(UTC|[A-Za-z_]+(\/[A-Za-z0-9_+-]+)+)$/;
const MAX_ZONE = 100;

const NO_TIME = 'Choose a valid date and time.';
const CHANGED =
  'This time is skipped or repeated by a clock change. Choose an unambiguous local time.';

export type ScheduleTime = {
  /** In epoch milliseconds. */
  at: number;
  label: string;
};

/** Fails with a sentence for the person where there is no such time, or not just one, or it is past. */
export function resolveGroupSchedule(local: string, timeZone: string, now: number): ScheduleTime {
  if (!LOCAL.test(local)) throw new Error(NO_TIME);
  if (timeZone.length > MAX_ZONE || !ZONE.test(timeZone)) {
    throw new Error('Use an IANA time zone such as America/Chicago or UTC.');
  }
  const isKnown = attempt(() => new Intl.DateTimeFormat('en', { timeZone }).format(now));
  if (isKnown === undefined) throw new Error('Choose a valid IANA time zone.');
  const plain = attempt(() => Temporal.PlainDateTime.from(local, { overflow: 'reject' }));
  if (!plain) throw new Error(NO_TIME);
  const zoned = attempt(() => plain.toZonedDateTime(timeZone, { disambiguation: 'reject' }));
  if (!zoned) throw new Error(CHANGED);
  const at = zoned.epochMilliseconds;
  if (at <= now) throw new Error('Choose a future date and time.');
  return { at, label: labelOf(at, timeZone) };
}

/** "2026-03-09T09:30-05:00[America/Chicago]" */
export const labelOf = (at: number, timeZone: string): string =>
  zonedAt(at, timeZone).toString({ smallestUnit: 'minute', calendarName: 'never' });

/**
 * The same local time on the day after the one in which `after` lies.
 *
 * `isClear` is false where clocks change just then: the time comes twice on that day, or not at all.
 */
export function nextDay(local: string, timeZone: string, after: number) {
  const day = zonedAt(after, timeZone).toPlainDate().add({ days: 1 });
  const plain = day.toPlainDateTime(Temporal.PlainDateTime.from(local).toPlainTime());
  const clear = attempt(() => plain.toZonedDateTime(timeZone, { disambiguation: 'reject' }));
  return {
    at: (clear ?? plain.toZonedDateTime(timeZone)).epochMilliseconds,
    isClear: clear !== undefined,
  };
}

const zonedAt = (at: number, timeZone: string) =>
  Temporal.Instant.fromEpochMilliseconds(at).toZonedDateTimeISO(timeZone);

function attempt<Value>(read: () => Value): Value | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
