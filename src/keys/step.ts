/** The place before or after the open one, around the ends. Nothing where that leads nowhere else. */
export function step(
  ids: readonly string[],
  open: string | undefined,
  by: -1 | 1,
): string | undefined {
  // From outside the list, one step on leads to its first place.
  const at = open === undefined ? -1 : ids.indexOf(open);
  const next = ids[(at + by + ids.length) % ids.length];
  return next === open ? undefined : next;
}
