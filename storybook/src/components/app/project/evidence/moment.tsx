import { dateTimeLong } from '#storybook/src/lib/format-time.ts';

const STAMP = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z$/;

/** A time to the second, also for those who read the page by machine. */
export function Moment({ at }: { readonly at: number | string }) {
  const date = new Date(at);
  if (Number.isNaN(date.getTime()) || (typeof at === 'string' && !says(date, at))) {
    return 'an unknown time';
  }
  return <time dateTime={date.toISOString()}>{dateTimeLong(date)}</time>;
}

/** 30 February would pass for a day of March. */
const says = (date: Date, stamp: string) =>
  STAMP.test(stamp) && date.toISOString().startsWith(stamp.slice(0, 19));
