/** Whom a message speaks to. */
import type { Backend } from '#backend/local/shared/backend.ts';
import { hasBlocked } from '#backend/local/shared/prefs.ts';
import { placeOf, readersOf } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { Tables } from '#backend/local/storage/records.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import { mentions } from '#src/limits.ts';

/** By name, or as an answer. Whom the person has blocked can't call them. */
export function callsPerson(tables: Tables, message: MessageRow, personId: string): boolean {
  const { author_id, kind, text, reply_to } = message;
  if (author_id === personId || (kind !== 'text' && kind !== 'bot')) return false;
  if (isUnfinished(message)) return false;
  const answered = tables.messages.get(reply_to ?? '')?.author_id === personId;
  const name = tables.accounts.get(personId)?.name;
  const named = kind === 'text' && name !== undefined && mentions(name, text);
  return (answered || named) && !hasBlocked(tables, personId, author_id);
}

/** Tells those whom the message calls that their mentions have changed. */
export function tellCalled({ tables, hub }: Backend, message: MessageRow) {
  if (!message.reply_to && !message.text.includes('@')) return;
  const place = placeOf(tables, message.channel_id);
  if (!place) return;
  for (const id of readersOf(tables, place)) {
    if (callsPerson(tables, message, id)) hub.fire(`mentions:user:${id}`);
  }
}
