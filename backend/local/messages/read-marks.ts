/** How far people have read, and what lies behind that. */
import { messagesOf } from '#backend/local/messages/threads.ts';
import { memberOf, serverOf } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { MessageRow, ReadMark } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { firstIndex } from '#common/first-index.ts';

/** What a server said before somebody joined isn't unread. */
export const readMarkOf = (tables: Tables, personId: string, placeId: string): ReadMark =>
  tables.reads.get(`${personId}/${placeId}`) ?? {
    until: memberOf(serverOf(tables, placeId), personId)?.joined ?? 0,
  };

/** Whether it can be unread for somebody. What they wrote and notices of the house can't. */
export const counts = (row: MessageRow, personId: string): boolean =>
  row.author_id !== personId &&
  !row.removed_at &&
  (row.kind === 'text' || row.kind === 'bot') &&
  !isUnfinished(row);

export const isPast = ({ _id, created_at }: MessageRow, { until, awaited }: ReadMark): boolean =>
  created_at <= until && !awaited?.includes(_id);

/** What was said after the mark, with what a bot was still writing then; oldest first. */
export function rowsAfter(tables: Tables, placeId: string, mark: ReadMark): MessageRow[] {
  const all = messagesOf(tables, placeId);
  const awaited = (mark.awaited ?? []).flatMap((id) => tables.messages.get(id) ?? []);
  return [...awaited, ...all.slice(startAfter(all, mark.until))];
}

/** Where what is newer than that begins. They are in the order of their times. */
export const startAfter = (rows: readonly MessageRow[], time: number): number =>
  firstIndex(rows.length, (index) => (rows[index]?.created_at ?? 0) > time);
