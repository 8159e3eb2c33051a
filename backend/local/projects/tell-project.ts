import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf, readersOf } from '#backend/local/shared/rights.ts';

/** Tells everybody who can see a project that something in it has changed. */
export function tellProject({ tables, hub }: Pick<Backend, 'tables' | 'hub'>, groupId: string) {
  const place = placeOf(tables, groupId);
  if (!place) return;
  hub.fire(`project:channel:${groupId}`);
  for (const id of readersOf(tables, place)) hub.fire(`cards:user:${id}`, `attention:user:${id}`);
}
