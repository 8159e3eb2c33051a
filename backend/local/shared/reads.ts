import type { Backend } from '#backend/local/shared/backend.ts';
import { tellMessage } from '#backend/local/shared/posting.ts';
import { memberOf, serverOf } from '#backend/local/shared/rights.ts';
import type { Tables } from '#backend/local/storage/records.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

/** How far somebody has read a channel. What a server said before they joined isn't unread. */
function readUntil(tables: Tables, personId: string, channelId: string): number {
  const read = tables.reads.get(`${personId}/${channelId}`);
  if (read) return read.until;
  return memberOf(serverOf(tables, channelId), personId)?.joined ?? 0;
}

/** Messages of others that the person hasn't read there. Notices of the house don't count. */
export function unreadIn(tables: Tables, personId: string, channelId: string): MessageRow[] {
  const until = readUntil(tables, personId, channelId);
  const all = tables.messages.in(channelId);
  let from = all.length;
  while (from > 0 && (all[from - 1]?.created_at ?? 0) > until) from--;
  return all
    .slice(from)
    .filter(
      ({ author_id, kind, removed_at }) =>
        author_id !== personId && !removed_at && (kind === 'text' || kind === 'bot'),
    );
}

export function setRead(backend: Backend, personId: string, channelId: string, until: number) {
  const { tables, hub } = backend;
  if (readUntil(tables, personId, channelId) === until) return;
  tables.reads.set(`${personId}/${channelId}`, { until });
  hub.fire(`reads:user:${personId}`);
  hub.change('reads', `user:${personId}`, channelId);
  // The message that a thread starts from shows whether there is something new in it.
  const starter = tables.messages.get(tables.threads.get(channelId)?.starter_id ?? '');
  if (starter) tellMessage(backend, starter);
}
