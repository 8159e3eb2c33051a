/** How the app words every moment, in the person's own locale and time zone. */

export const DAY_MS = 86_400_000;

type Moment = number | Date;

const CLOCK = { hour: 'numeric', minute: '2-digit' } as const;

export const time = formatter(CLOCK);
export const clockTime = formatter({ hour: '2-digit', minute: '2-digit', second: '2-digit' });
export const shortDate = formatter({ month: 'short', day: 'numeric' });
export const shortDateYear = formatter({ month: 'short', day: 'numeric', year: 'numeric' });
export const longDate = formatter({ month: 'long', day: 'numeric' });
export const shortDateTime = formatter({ month: 'short', day: 'numeric', ...CLOCK });
export const dateTime = formatter({ dateStyle: 'medium', timeStyle: 'short' });
export const weekdayTime = formatter({ weekday: 'short', ...CLOCK });
export const fullDate = formatter({ weekday: 'long', month: 'long', day: 'numeric' });
export const fullDateYear = formatter({
  weekday: 'long',
  month: 'long',
  day: 'numeric',
  year: 'numeric',
});

/** With seconds and the name of the time zone. */
export function dateTimeLong(at: Moment): string {
  return new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'long' }).format(at);
}

/** A moment as the clocks of another time zone show it. */
export function dateTimeIn(at: Moment, timeZone: string): string {
  const format = { dateStyle: 'full', timeStyle: 'short', timeZone } as const;
  return new Intl.DateTimeFormat(undefined, format).format(at);
}

const relative = new Intl.RelativeTimeFormat('en', { style: 'narrow', numeric: 'always' });

export function ago(at: Moment, now = Date.now()): string {
  const minutes = Math.round((now - Number(at)) / 60_000);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return relative.format(-minutes, 'minute');
  if (minutes < 1440) return relative.format(-Math.round(minutes / 60), 'hour');
  return shortDate(at);
}

export function dayName(at: Moment, now = Date.now()): string {
  return nearDay(at, now) ?? (sameYear(at, now) ? fullDate(at) : fullDateYear(at));
}

export function cardTime(at: Moment, now = Date.now()): string {
  const day = nearDay(at, now);
  if (day) return `${day} at ${time(at)}`;
  return sameYear(at, now) ? shortDate(at) : shortDateYear(at);
}

/** A moment to come: its time, with the weekday once that is more than a day away. */
export function soonTime(at: Moment, now = Date.now()): string {
  const days = (Number(at) - now) / DAY_MS;
  // In a week it is called as today is.
  if (days > 6) return shortDateTime(at);
  return days > 1 ? weekdayTime(at) : time(at);
}

export function sameDay(one: Moment, other: Moment): boolean {
  return new Date(one).toDateString() === new Date(other).toDateString();
}

function nearDay(at: Moment, now: number): 'Today' | 'Yesterday' | undefined {
  if (sameDay(at, now)) return 'Today';
  // Not 24 hours ago: the days on which the clocks change are longer or shorter.
  const yesterday = new Date(now);
  yesterday.setDate(yesterday.getDate() - 1);
  if (sameDay(at, yesterday)) return 'Yesterday';
}

function sameYear(one: Moment, other: Moment): boolean {
  return new Date(one).getFullYear() === new Date(other).getFullYear();
}

/**
 * A format keeps the time zone it was made in, while dates follow the system's. So they bring the
 * hours that the clocks show, and the format takes them as they are.
 */
function formatter(options: Intl.DateTimeFormatOptions) {
  const format = new Intl.DateTimeFormat(undefined, { ...options, timeZone: 'UTC' });
  return (at: Moment) => {
    const date = new Date(at);
    return format.format(date.getTime() - date.getTimezoneOffset() * 60_000);
  };
}
