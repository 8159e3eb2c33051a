import { tellMessage } from '#backend/local/messages/posting.ts';
import { counts, readMarkOf, startAfter } from '#backend/local/messages/read-marks.ts';
import { messagesOf } from '#backend/local/messages/threads.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { saidAt } from '#backend/local/storage/message-table.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What somebody hasn't read in a place. Between its ends may lie a hundred thousand messages. */
export type Unread = {
  first: MessageRow;
  /** The newest, after what bots have finished since the person was there. */
  last: [...MessageRow[], MessageRow];
};

/** Messages of others that the person hasn't read there, as it was at a time. */
export function unreadIn(
  tables: Tables,
  personId: string,
  placeId: string,
  at = Number.POSITIVE_INFINITY,
): Unread | undefined {
  const { until, awaited = [] } = readMarkOf(tables, personId, placeId);
  const all = messagesOf(tables, placeId);
  const fits = (row: MessageRow) => saidAt(row) <= at && counts(row, personId);
  const early = awaited.flatMap((id) => tables.messages.get(id) ?? []).filter(fits);
  const found = all.findLast((row) => row.created_at <= until || fits(row));
  const newest = found && found.created_at > until ? found : early.pop();
  if (!newest) return;
  const first =
    early[0] ?? (newest === found ? firstFrom(all, startAfter(all, until), fits) : newest);
  const finished = tables.messages.get(tables.messages.finished.get(placeId) ?? '');
  const isLate = finished && finished.created_at > until && fits(finished);
  return { first: first ?? newest, last: [...early, ...(isLate ? [finished] : []), newest] };
}

function firstFrom(
  rows: readonly MessageRow[],
  start: number,
  fits: (row: MessageRow) => boolean,
): MessageRow | undefined {
  for (let index = start; index < rows.length; index++) {
    const row = rows[index];
    if (row && fits(row)) return row;
  }
}

/** What the person has read before and marked as unread waits for them, but tells nothing new. */
export function isNews(tables: Tables, personId: string, row: MessageRow): boolean {
  const { until, furthest = until, awaited } = readMarkOf(tables, personId, row.channel_id);
  return row.created_at > furthest || !!awaited?.includes(row._id);
}

/** Lets go of how far people have read, as when a place is gone, or they have left it. */
export function forgetReads(
  tables: Tables,
  isPast: (personId: string, placeId: string) => boolean,
) {
  for (const key of tables.reads.keys()) {
    const end = key.indexOf('/');
    if (isPast(key.slice(0, end), key.slice(end + 1))) tables.reads.delete(key);
  }
}

export function setRead(backend: Backend, personId: string, channelId: string, until: number) {
  const { tables, hub } = backend;
  const held = readMarkOf(tables, personId, channelId);
  const awaited = [...tables.messages.unfinished].filter((id) => {
    const row = tables.messages.get(id);
    return row?.channel_id === channelId && row.created_at <= until;
  });
  if (held.until === until && (held.awaited?.length ?? 0) === awaited.length) return;
  const furthest = Math.max(until, held.furthest ?? held.until);
  tables.reads.set(`${personId}/${channelId}`, { until, furthest, awaited });
  hub.fire(`reads:user:${personId}`);
  hub.change('reads', `user:${personId}`, channelId);
  const groupId = tables.threads.get(channelId)?.parent_id ?? '';
  if (tables.projects.has(groupId))
    hub.fire(`project:channel:${groupId}`, `cards:user:${personId}`);
  // The message that a thread starts from shows whether there is something new in it.
  const starter = tables.messages.get(tables.threads.get(channelId)?.starter_id ?? '');
  if (starter) tellMessage(backend, starter);
}
