/** Whom a message speaks to. */

import { hasBlocked } from '#backend/local/people/prefs.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf, readersOf } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { mentions } from '#common/texts/mentions.ts';

/** By name, or as an answer. Whom the person has blocked can't call them. */
export function callsPerson(tables: Tables, message: MessageRow, personId: string): boolean {
  const { author_id, kind, text, reply_to } = message;
  // Nobody calls themselves, and notices of other kinds call nobody.
  if (author_id === personId || (kind !== 'text' && kind !== 'bot')) return false;
  // A reply still being written calls people only once it is finished.
  if (isUnfinished(message)) return false;
  const answered = tables.messages.get(reply_to ?? '')?.author_id === personId;
  const name = tables.accounts.get(personId)?.name;
  // Names count in what people write. A bot's message calls only the person it answers.
  const named = kind === 'text' && name !== undefined && mentions(name, text, personId);
  return (answered || named) && !hasBlocked(tables, personId, author_id);
}

/** Tells those whom the message may call that their mentions have changed. */
export function tellCalled({ tables, hub }: Backend, { channel_id, text, reply_to }: MessageRow) {
  const answered = tables.messages.get(reply_to ?? '')?.author_id;
  const names = text.toLowerCase().match(/@[\p{L}\p{N}_.-]+/gu) ?? [];
  const place = placeOf(tables, channel_id);
  // Spares the walk through all readers when the message neither answers nor names anybody.
  if (!place || (!answered && !names.length)) return;
  for (const id of readersOf(tables, place)) {
    const name = `@${tables.accounts.get(id)?.name}`;
    if (id === answered || names.some((called) => called.startsWith(name))) {
      hub.fire(`mentions:user:${id}`);
    }
  }
}
