/** A text as one word for addresses, branches and commands: "My tools!" gives "my-tools". */
export const slugOf = (text: string, otherwise: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '') || otherwise;

/** The slug itself, or the first of "slug-2", "slug-3" and so on that isn't taken. */
export function freeSlug(slug: string, isTaken: (slug: string) => unknown): string {
  let free = slug;
  for (let count = 2; isTaken(free); count++) free = `${slug}-${count}`;
  return free;
}
