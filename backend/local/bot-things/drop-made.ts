import { refreshPreviews } from '#backend/local/apps/previews.ts';
import type { Owned } from '#backend/local/bot-things/tables.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** Removes what belonged to a bot, a place or a person, once they are gone for good. */
export function dropMade(backend: Backend, goneId: string) {
  const { tables } = backend;
  const isGone = ({ bot_id, place_id, by_id }: Owned) => [bot_id, place_id, by_id].includes(goneId);
  for (const table of [tables.notes, tables.botFiles, tables.routines, tables.apps]) {
    for (const [id, row] of table) if (isGone(row)) table.delete(id);
  }
  for (const [key, { before }] of tables.botChanges) {
    if (before && isGone(before)) tables.botChanges.delete(key);
  }
  tables.modelKeys.delete(goneId);
  refreshPreviews(backend);
}
