/**
 * With how many of the very same things two lists begin.
 *
 * A new message changes the end of a list of thousands: whoever made something of each of them goes on
 * from there.
 */
export function sameUpTo(before: readonly unknown[], after: readonly unknown[]): number {
  const most = Math.min(before.length, after.length);
  let same = 0;
  while (same < most && before[same] === after[same]) same++;
  return same;
}
