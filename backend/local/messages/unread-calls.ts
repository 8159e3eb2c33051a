import { callsPerson } from '#backend/local/messages/addressing.ts';
import { isPast, readMarkOf, rowsAfter } from '#backend/local/messages/read-marks.ts';
import { prefsOf } from '#backend/local/people/prefs.ts';
import type { MessageRow, ReadMark } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What was found for one person in one place, and what that rests on. */
type Found = { ground: readonly unknown[]; mark: ReadMark; calls: Map<string, MessageRow> };

/**
 * The unread messages that call somebody, by place and person.
 *
 * Every open window asks for them after every message, and whoever was away has a hundred thousand to
 * look through. So that is done once, and what was found follows each change.
 */
export function createUnreadCalls(tables: Tables) {
  const places = new Map<string, Map<string, Found>>();
  const calls = (row: MessageRow, personId: string) =>
    !row.removed_at && callsPerson(tables, row, personId);

  tables.messages.changes.listen(({ before, row }) => {
    const placeId = (row ?? before)?.channel_id ?? '';
    for (const [personId, found] of places.get(placeId) ?? []) {
      if (before) found.calls.delete(before._id);
      if (row && !isPast(row, found.mark) && calls(row, personId)) found.calls.set(row._id, row);
    }
    if (!tables.messages.in(placeId).length) places.delete(placeId);
  });

  function look(personId: string, placeId: string): MessageRow[] {
    const rows = rowsAfter(tables, placeId, readMarkOf(tables, personId, placeId));
    return rows.filter((row) => calls(row, personId));
  }

  return (personId: string, placeId: string): MessageRow[] => {
    // The messages of a forum stand in its threads. They are few.
    if (tables.channels.get(placeId)?.type === 'forum') return look(personId, placeId);
    const mark = readMarkOf(tables, personId, placeId);
    const name = tables.accounts.get(personId)?.name;
    const ground = [mark.until, mark.awaited, name, prefsOf(tables, personId).blocked];
    const people = places.get(placeId) ?? new Map<string, Found>();
    let found = people.get(personId);
    if (!found || ground.some((each, index) => each !== found?.ground[index])) {
      const rows = look(personId, placeId);
      found = { ground, mark, calls: new Map(rows.map((row) => [row._id, row])) };
      places.set(placeId, people.set(personId, found));
    }
    return [...found.calls.values()].sort((a, b) => a.created_at - b.created_at);
  };
}
