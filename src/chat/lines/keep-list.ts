import { sameUpTo } from '#storybook/src/lib/same-up-to.ts';

/** Gives the list that was there when the new one holds the very same things. */
export function keepList<Row>(before: readonly Row[], after: readonly Row[]): readonly Row[] {
  const same = before.length === after.length && sameUpTo(before, after) === after.length;
  return same ? before : after;
}
