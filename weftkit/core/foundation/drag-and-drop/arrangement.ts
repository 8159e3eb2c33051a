/** Keys in named, ordered lists. A key stands in one of them at most. */
export type Lists = Readonly<Record<string, readonly string[]>>;

export const listOf = (lists: Lists, key: string) =>
  Object.keys(lists).find((name) => lists[name]?.includes(key));

const sameKeys = (a: readonly string[], b: readonly string[] | undefined) =>
  a === b || (a.length === b?.length && a.every((key, index) => key === b[index]));

export const sameLists = (a: Lists, b: Lists) =>
  Object.keys(a).length === Object.keys(b).length &&
  Object.entries(a).every(([name, keys]) => sameKeys(keys, b[name]));

/** Lists that hold what they held stay the same ones, so that nobody draws them again. */
export const keepSame = (lists: Lists, before: Lists): Lists =>
  Object.fromEntries(
    Object.entries(lists).map(([name, keys]) => {
      const known = before[name];
      return [name, known && sameKeys(keys, known) ? known : keys];
    }),
  );

/** The index counts without the key itself. */
export function placeKey(lists: Lists, key: string, to: string, index: number): Lists {
  const without = Object.fromEntries(
    Object.entries(lists).map(([name, keys]) => [
      name,
      keys.includes(key) ? keys.filter((one) => one !== key) : keys,
    ]),
  );
  const target = [...(without[to] ?? [])];
  target.splice(Math.max(0, Math.min(index, target.length)), 0, key);
  return keepSame({ ...without, [to]: target }, lists);
}
