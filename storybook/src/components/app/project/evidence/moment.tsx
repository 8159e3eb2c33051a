import { dateTimeLong } from '#storybook/src/lib/format-time.ts';

/** A time to the second, also for those who read the page by machine. */
export function Moment({ at }: { readonly at: number | string }) {
  const date = new Date(at);
  if (Number.isNaN(date.getTime())) return 'an unknown time';
  return <time dateTime={date.toISOString()}>{dateTimeLong(date)}</time>;
}
