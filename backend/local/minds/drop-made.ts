import type { Tables } from '#backend/local/tables.ts';

/** Removes what a bot has made, or what was made in a place, once that is gone for good. */
export function dropMade(tables: Tables, goneId: string) {
  const isGone = (row: object | null) =>
    row !== null &&
    (('bot_id' in row && row.bot_id === goneId) || ('place_id' in row && row.place_id === goneId));
  for (const table of [tables.notes, tables.botFiles, tables.routines, tables.apps]) {
    for (const [id, row] of table) if (isGone(row)) table.delete(id);
  }
  for (const [key, { before }] of tables.botChanges) {
    if (isGone(before)) tables.botChanges.delete(key);
  }
}
