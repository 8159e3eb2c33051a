/**
 * Builds `after` from the parts of `before` that say the same.
 *
 * An answer that comes back equal is the very object that was there, and of a list with one new row
 * all other rows are: whoever draws them has nothing to draw again. For JSON values.
 */
export function keepEqual<Value>(before: unknown, after: Value): Value;
export function keepEqual(before: unknown, after: unknown): unknown {
  if (Object.is(before, after)) return before;
  if (Array.isArray(before) && Array.isArray(after)) return keepRows(before, after);
  if (!isRecord(before) || !isRecord(after)) return after;

  const keys = Object.keys(after);
  let same = keys.length === Object.keys(before).length;
  // What has nothing to take over stays the object that it is: the next look at it is short.
  let kept = after;
  for (const key of keys) {
    const part = keepEqual(before[key], after[key]);
    same &&= key in before && part === before[key];
    if (part === after[key]) continue;
    if (kept === after) kept = { ...after };
    kept[key] = part;
  }
  return same ? before : kept;
}

function keepRows(before: unknown[], after: unknown[]) {
  // Made when a row isn't where it was: most lists only grow at their end.
  let byId: Map<unknown, unknown> | undefined;
  const formerly = (row: unknown, index: number) => {
    const id = idOf(row);
    if (id === idOf(before[index])) return before[index];
    byId ??= new Map(before.map((old) => [idOf(old), old]));
    return byId.get(id);
  };

  let same = after.length === before.length;
  let kept = after;
  for (const [index, row] of after.entries()) {
    const part = row === before[index] ? row : keepEqual(formerly(row, index), row);
    same &&= part === before[index];
    if (part === row) continue;
    if (kept === after) kept = [...after];
    kept[index] = part;
  }
  return same ? before : kept;
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const idOf = (row: unknown) => (isRecord(row) ? (row.id ?? row._id) : undefined);
