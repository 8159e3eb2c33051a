/*
 * Words a tag's id for people, even when its tag is retired or can't be found.
 */
import type { TagCatalog } from '#backend/records/project.ts';

export function tagName(id: string, catalog: TagCatalog | undefined): string {
  const tag = catalog?.tags.find((each) => each.id === id);
  // A catalog that is undefined ends here too.
  if (!tag) return `Unavailable tag · ${id}`;
  return tag.retired ? `${tag.label} · Retired` : tag.label;
}
