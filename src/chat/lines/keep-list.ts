/** Gives the list that was there when the new one holds the very same things. */
export function keepList<Row>(before: readonly Row[], after: readonly Row[]): readonly Row[] {
  const same = before.length === after.length && before.every((row, index) => row === after[index]);
  return same ? before : after;
}
