import { pickFor } from '#backend/local/bots/making/pick-for.ts';
import type { Tables } from '#backend/local/tables.ts';
import { BOT_FACES } from '#common/bot-faces.ts';

/** A face that no other bot of the room has, as long as there is one. */
export function freeFace(tables: Tables, room: string, words: string): string {
  const taken = new Set(tables.bots.filter((bot) => bot.room === room).map(({ face }) => face));
  const free = BOT_FACES.filter((face) => !taken.has(face));
  return pickFor(free.length ? free : BOT_FACES, words);
}
