import { post } from '#backend/local/messages/posting.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placesOfBot, tellBot } from '#backend/local/shared/bots.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

/** A bot leaves for good, with all that it made: sent away by somebody, or because its time is over. */
export function dismissBot(backend: Backend, bot: BotRow, byId?: string) {
  const { tables, events } = backend;
  if (!tables.bots.get(bot.id)?.room) return;
  const how = byId ? { by: authorName(tables, byId) } : { idle: true };
  for (const placeId of placesOfBot(tables, bot)) {
    post(backend, {
      channel_id: placeId,
      author_id: bot.id,
      kind: 'dismissed',
      data: { bot: bot.name, ...how },
    });
  }
  // The row stays, since its messages are signed with the name.
  tables.bots.patch(bot.id, { room: '', groups: [] });
  tellBot(backend, bot);
  events.removed.emit(bot.id);
}

/** The bots that somebody made leave: those of one server, or all. Those of projects stay with them. */
export function dismissBotsOf(backend: Backend, personId: string, room?: string) {
  const theirs = backend.tables.bots.filter(({ by_id, worker }) => by_id === personId && !worker);
  for (const bot of theirs) {
    if (!room || bot.room === room) dismissBot(backend, bot, personId);
  }
}
