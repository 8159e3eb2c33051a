import { tellMessage } from '#backend/local/messages/posting.ts';
import { messagesOf } from '#backend/local/messages/threads.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { memberOf, serverOf } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { MessageRow, ReadMark } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** What a server said before somebody joined isn't unread. */
const markOf = (tables: Tables, personId: string, channelId: string): ReadMark =>
  tables.reads.get(`${personId}/${channelId}`) ?? {
    until: memberOf(serverOf(tables, channelId), personId)?.joined ?? 0,
  };

/** Messages of others that the person hasn't read there. Notices of the house don't count. */
export function unreadIn(tables: Tables, personId: string, channelId: string): MessageRow[] {
  const { until, awaited = [] } = markOf(tables, personId, channelId);
  const all = messagesOf(tables, channelId);
  let from = all.length;
  while (from > 0 && (all[from - 1]?.created_at ?? 0) > until) from--;
  return [...awaited.flatMap((id) => tables.messages.get(id) ?? []), ...all.slice(from)].filter(
    (row) =>
      row.author_id !== personId &&
      !row.removed_at &&
      (row.kind === 'text' || row.kind === 'bot') &&
      !isUnfinished(row),
  );
}

/** What the person has read before and marked as unread waits for them, but tells nothing new. */
export function isNews(tables: Tables, personId: string, row: MessageRow): boolean {
  const { until, furthest = until, awaited } = markOf(tables, personId, row.channel_id);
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
  const held = markOf(tables, personId, channelId);
  const awaited = [...tables.messages.unfinished].filter((id) => {
    const row = tables.messages.get(id);
    return row?.channel_id === channelId && row.created_at <= until;
  });
  if (held.until === until && (held.awaited?.length ?? 0) === awaited.length) return;
  const furthest = Math.max(until, held.furthest ?? held.until);
  tables.reads.set(`${personId}/${channelId}`, { until, furthest, awaited });
  hub.fire(`reads:user:${personId}`);
  hub.change('reads', `user:${personId}`, channelId);
  // The message that a thread starts from shows whether there is something new in it.
  const starter = tables.messages.get(tables.threads.get(channelId)?.starter_id ?? '');
  if (starter) tellMessage(backend, starter);
}
