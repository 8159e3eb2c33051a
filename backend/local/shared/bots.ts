/** Where bots are, and who meets them there. */
import type { Backend } from '#backend/local/shared/backend.ts';
import { isPermitted, peopleIn, placeOf, sees } from '#backend/local/shared/rights.ts';
import type { Account, BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** The channels and conversations that a bot works in: its home, and where it was brought. */
export const placesOfBot = (tables: Tables, bot: BotRow): string[] =>
  [bot.channel_id, ...(bot.groups ?? [])].filter(
    (id) => tables.channels.has(id) || tables.conversations.has(id),
  );

/** It answers in the threads of its channels, too; who works on a ticket does so in its own alone. */
export function threadsOfBot(tables: Tables, bot: BotRow): string[] {
  if (bot.worker === 'thread') {
    const worker = tables.workers.get(bot.id);
    return worker ? [worker.thread_id] : [];
  }
  const places = placesOfBot(tables, bot);
  return tables.threads.filter(({ parent_id }) => places.includes(parent_id)).map(({ _id }) => _id);
}

/** Whether it works in a place, and so in all threads there. */
export function worksIn(tables: Tables, bot: BotRow, placeId: string): boolean {
  const root = placeOf(tables, placeId)?.thread?.parent_id ?? placeId;
  return bot.room !== '' && (bot.channel_id === root || !!bot.groups?.includes(root));
}

/** Whether somebody meets a bot in any of its places. */
export const knowsBot = (tables: Tables, personId: string, bot: BotRow): boolean =>
  placesOfBot(tables, bot).some((id) => sees(tables, personId, id));

/** Whether somebody may have bots work in a place: in a conversation, everybody who is there. */
export const mayAskIn = (tables: Tables, me: Account, placeId: string): boolean =>
  placeOf(tables, placeId)?.conversation
    ? sees(tables, me._id, placeId)
    : isPermitted(tables, me, placeId, 'can_ask_bots');

/** Whether somebody can have a bot work for them, wherever they ask it. */
export const reaches = (tables: Tables, me: Account, bot: BotRow): boolean =>
  bot.room !== '' && sees(tables, me._id, bot.channel_id) && mayAskIn(tables, me, bot.channel_id);

/** Tells everybody who can meet a bot that it is there, gone or different now. */
export function tellBot({ tables, hub }: Pick<Backend, 'tables' | 'hub'>, bot: BotRow) {
  const rooms = new Set(
    placesOfBot(tables, bot).flatMap((id) => placeOf(tables, id)?.room ?? []),
  ).add(bot.room);
  hub.fire(`bots:key:${bot.id}`, `bots:user:${bot.by_id}`);
  for (const room of rooms) {
    const people = peopleIn(tables, room);
    hub.fire(`bots:room:${room}`, ...people.map((id) => `bots:user:${id}`));
    // A conversation with a bot is called after it.
    if (room.startsWith('dm:')) hub.fire(...people.map((id) => `dms:user:${id}`));
  }
}
