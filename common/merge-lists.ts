/** What somebody has made of an older list, with all that others have added and removed since. */
export function mergeLists(
  older: readonly string[],
  made: readonly string[],
  now: readonly string[],
): string[] {
  const kept = made.filter((one) => now.includes(one) || !older.includes(one));
  const added = now.filter((one) => !older.includes(one) && !made.includes(one));
  return [...kept, ...added];
}
