/** Whether a state key would change: lists count as their elements. */
export function sameValue(a: unknown, b: unknown) {
  return Object.is(a, b) || (Array.isArray(a) && Array.isArray(b) && sameItems(a, b, Object.is));
}

/** The deep form, for what a part shows: plain records and lists count as what they hold. */
export function sameWithin(a: unknown, b: unknown, around: [unknown, unknown][] = []): boolean {
  if (Object.is(a, b)) return true;
  const lists = Array.isArray(a) && Array.isArray(b);
  if (!lists && !(isRecord(a) && isRecord(b))) return false;
  // What holds itself differs only if something else does.
  if (around.some(([outerA, outerB]) => outerA === a && outerB === b)) return true;
  around.push([a, b]);
  const same = (x: unknown, y: unknown) => sameWithin(x, y, around);
  const result = lists ? sameItems(a, b, same) : sameRecords(a, b, same);
  around.pop();
  return result;
}

/** A record written as such, not an instance of a class. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

function sameRecords(a: object, b: object, same: (x: unknown, y: unknown) => boolean) {
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && same(Reflect.get(a, key), Reflect.get(b, key)))
  );
}

function sameItems(
  a: readonly unknown[],
  b: readonly unknown[],
  same: (x: unknown, y: unknown) => boolean,
) {
  return a.length === b.length && a.every((item, index) => same(item, b[index]));
}
