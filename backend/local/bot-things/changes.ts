/** What bots change, remembered by the reply that did it until somebody takes it back. */
import { refreshPreviews } from '#backend/local/apps/previews.ts';
import type { BotChange, ChangedTable, Owned } from '#backend/local/bot-things/tables.ts';
import { change } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { Table } from '#backend/local/storage/table.ts';
import type { Tables } from '#backend/local/tables.ts';

const MOST_UNDOABLE = 20;
const MOST_KEPT = 50_000_000;

type RowOf<Name extends ChangedTable> =
  Tables[Name] extends Table<infer Row extends Owned> ? Row : never;

/** Puts a row, or removes it. Without a reply the change is a person's own, and stays. */
export function changeThing<Name extends ChangedTable>(
  backend: Backend,
  name: Name,
  id: string,
  next: RowOf<Name> | undefined,
  replyId: string | undefined,
) {
  const { tables, records, now } = backend;
  const table = tableOf(tables, name);
  const before = table.get(id) ?? null;
  if (!before && !next) return;
  records.together(() => {
    const change = replyId && { reply_id: replyId, table: name, id, before, at: now() };
    // Taken back, all is as it was before the reply: later states of it don't matter.
    if (change && !tables.botChanges.has(keyOf(change))) {
      tables.botChanges.set(keyOf(change), change);
    }
    put(backend, name, id, next);
  });
}

/** Whether there is something to take back. */
export const hasChanged = ({ botChanges }: Tables, replyId: string): boolean =>
  botChanges.find(({ reply_id }) => reply_id === replyId) !== undefined;

/** Whether a newer reply has changed the same things. One that is gone couldn't be undone first. */
export function isOverlaid({ botChanges, messages }: Tables, reply: MessageRow): boolean {
  const nameOf = ({ table, id }: BotChange) => `${table}/${id}`;
  const own = new Set(botChanges.filter(({ reply_id }) => reply_id === reply._id).map(nameOf));
  const newer = botChanges.find((change) => {
    const other = own.has(nameOf(change)) && messages.get(change.reply_id);
    return other && other.created_at > reply.created_at && !other.removed_at;
  });
  return newer !== undefined;
}

/** Puts back all that a reply has changed. */
export function undoChanges(backend: Backend, replyId: string) {
  const { botChanges, routines } = backend.tables;
  for (const own of botChanges.filter(({ reply_id }) => reply_id === replyId)) {
    const { table, id, before } = own;
    // What somebody has paused since stays so.
    const { paused } = (table === 'routines' && routines.get(id)) || {};
    const back = before && paused !== undefined ? { ...before, paused } : before;
    const next = changeAfter(backend.tables, own);
    // What another reply has made of it since stays, and goes back to what was there before both.
    if (next) botChanges.set(keyOf(next), { ...next, before: back });
    else put(backend, table, id, back ?? undefined);
    botChanges.delete(keyOf(own));
  }
}

const keyOf = ({ reply_id, table, id }: BotChange) => `${reply_id}/${table}/${id}`;

/** What the next reply has changed of the same thing: side by side, that may be an older one. */
function changeAfter({ botChanges, messages }: Tables, own: BotChange): BotChange | undefined {
  const all = botChanges
    .filter(({ table, id }) => table === own.table && id === own.id)
    // What a reply did that is gone can't be taken back by itself.
    .filter(({ reply_id }) => messages.get(reply_id)?.removed_at === null)
    .sort((a, b) => (a.at ?? 0) - (b.at ?? 0));
  return all[all.indexOf(own) + 1];
}

function put(backend: Backend, name: ChangedTable, id: string, next: Owned | undefined) {
  const { tables, hub } = backend;
  const table = tableOf(tables, name);
  const row = next ?? table.get(id);
  if (next) table.set(id, next);
  else table.delete(id);
  if (!row) return;
  hub.fire(`bots:key:${row.bot_id}`);
  if (name === 'notes') hub.fire(`memories:bot:${row.bot_id}`);
  if (name !== 'apps') return;
  // They stand in the list of bots, too.
  hub.fire(`bots:room:${tables.bots.get(row.bot_id)?.room}`);
  refreshPreviews(backend, row.bot_id);
}

const tableOf = (tables: Tables, name: ChangedTable) => tables[name] as unknown as Table<Owned>;

/** What files held before adds up: only a bot's last replies can be undone. */
export function forgetOldChanges(backend: Backend, botId: string) {
  const { botChanges, messages } = backend.tables;
  const sizes = new Map<string, number>();
  for (const { reply_id, before } of botChanges.values()) {
    const size = before && 'size' in before ? Number(before.size) : 0;
    sizes.set(reply_id, (sizes.get(reply_id) ?? 0) + size);
  }
  const replies = [...sizes.keys()]
    .flatMap((id) => messages.get(id) ?? [])
    .filter(({ author_id }) => author_id === botId)
    .sort((a, b) => b.created_at - a.created_at);
  let total = 0;
  for (const [index, { _id, ...reply }] of replies.entries()) {
    total += sizes.get(_id) ?? 0;
    if (!index || (index < MOST_UNDOABLE && total < MOST_KEPT)) continue;
    for (const [key, { reply_id }] of botChanges) if (reply_id === _id) botChanges.delete(key);
    if (reply.kind !== 'bot') continue;
    const { undo, ...data } = reply.data;
    if (undo === 'ready') change(backend, _id, { data });
  }
}

/** Those of the list of tools were once kept apart, all of a reply in one row. */
export function moveOldChanges({ toolChanges, botChanges }: Tables) {
  for (const [replyId, { befores }] of toolChanges) {
    for (const { id, before } of befores) {
      const change = { reply_id: replyId, table: 'tools', id, before } as const;
      if (!botChanges.has(keyOf(change))) botChanges.set(keyOf(change), change);
    }
    toolChanges.delete(replyId);
  }
}
