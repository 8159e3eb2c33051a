import { homeOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { changeThing } from '#backend/local/bot-things/changes.ts';
import type { NoteRow } from '#backend/local/bot-things/tables.ts';
import type { Maker } from '#backend/local/replies/asked.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';

export const MAX_NOTE = 1_000;
const MAX_NOTES = 200;

/** What a bot remembers, oldest first, as far as all these people may know of it. */
export function notesOf(tables: Tables, botId: string, people: readonly string[]): NoteRow[] {
  const placed = knownTo(tables, people);
  return tables.notes
    .filter((note) => note.bot_id === botId && placed(note.place_id).isKnown)
    .sort((a, b) => a.at - b.at);
}

export function saveNote({ backend, bot, placeId, replyId }: Maker, text: string): NoteRow {
  const { tables, now } = backend;
  if (tables.notes.filter(({ bot_id }) => bot_id === bot.id).length >= MAX_NOTES) {
    throw new Refusal(409, 'FULL', `No more than ${MAX_NOTES} notes are kept. Forget some first.`);
  }
  const id = crypto.randomUUID();
  const note = { id, bot_id: bot.id, place_id: homeOf(tables, placeId), at: now(), text };
  changeThing(backend, 'notes', id, note, replyId);
  return note;
}

/** A bot forgets a note, until its reply is undone. */
export function forgetNote({ backend, replyId }: Maker, { id }: NoteRow) {
  changeThing(backend, 'notes', id, undefined, replyId);
}

/** Somebody has a bot forget notes for good: undoing an older reply doesn't bring them back. */
export function forgetForGood(backend: Backend, ids: string[]) {
  const { tables, records } = backend;
  records.together(() => {
    for (const id of ids) changeThing(backend, 'notes', id, undefined, undefined);
    for (const [key, change] of tables.botChanges) {
      if (change.table === 'notes' && ids.includes(change.id)) tables.botChanges.delete(key);
    }
  });
}
