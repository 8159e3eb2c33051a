/** When a day begins and ends where the person is: one with a clock change has 23 or 25 hours. */

/** A time zone's name, or the minutes that a place is behind UTC all year. */
export type Zone = string | number;

/** In epoch milliseconds; the end is the next day's beginning. */
type Day = { start: number; end: number };

const DATE = /^(\d{4})-(\d{1,2})-(\d{1,2})$/;
const DAY_MS = 86_400_000;

/** "today", "yesterday" or a date such as 2026-10-28; nothing for anything else. */
export function day(value: string, zone: Zone, now = Date.now()): Day | undefined {
  const offset = offsetIn(zone);
  if (!offset) return;
  const midnight = dateOf(value, now + offset(now));
  if (midnight === undefined) return;
  return { start: beginning(midnight, offset), end: beginning(midnight + DAY_MS, offset) };
}

/** Midnight of the date as a clock that shows UTC would have it. */
function dateOf(value: string, localNow: number): number | undefined {
  const today = Math.floor(localNow / DAY_MS) * DAY_MS;
  if (value === 'today') return today;
  if (value === 'yesterday') return today - DAY_MS;

  const [, ...parts] = DATE.exec(value) ?? [];
  const [year = 0, month = 0, date = 0] = parts.map(Number);
  if (!parts.length) return;
  const midnight = new Date(0).setUTCFullYear(year, month - 1, date);
  const read = new Date(midnight);
  // The thirtieth of February would be another day.
  return read.getUTCMonth() === month - 1 && read.getUTCDate() === date ? midnight : undefined;
}

type Offset = (at: number) => number;

/** The first moment of a local date. */
function beginning(midnight: number, offset: Offset): number {
  const before = midnight - offset(midnight - DAY_MS);
  const after = midnight - offset(midnight + DAY_MS);
  const hits = [before, after].filter((at) => at + offset(at) === midnight);
  // Where the clock skips midnight, the day begins with the skip.
  return hits.length ? Math.min(...hits) : before;
}

const formats = new Map<string, Intl.DateTimeFormat>();

/** How far the zone's clocks are ahead of UTC; nothing for a zone that nobody knows. */
function offsetIn(zone: Zone): Offset | undefined {
  if (typeof zone === 'number') return () => -zone * 60_000;
  try {
    const format = formats.get(zone) ?? formatOf(zone);
    formats.set(zone, format);
    return (at) => {
      const part = Object.fromEntries(
        format.formatToParts(at).map(({ type, value }) => [type, Number(value)]),
      );
      const { year = 0, month = 1, day = 1, hour, minute, second } = part;
      const local =
        new Date(0).setUTCFullYear(year, month - 1, day) +
        ((hour ?? 0) * 3600 + (minute ?? 0) * 60 + (second ?? 0)) * 1000;
      return local - Math.floor(at / 1000) * 1000;
    };
  } catch {
    return;
  }
}

const formatOf = (timeZone: string) =>
  new Intl.DateTimeFormat('en-US', {
    timeZone,
    calendar: 'gregory',
    hourCycle: 'h23',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
    hour: 'numeric',
    minute: 'numeric',
    second: 'numeric',
  });
