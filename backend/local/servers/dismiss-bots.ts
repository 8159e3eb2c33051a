import { forgetBot } from '#backend/local/administration/bot-standing.ts';
import { post } from '#backend/local/messages/posting.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** The bots that somebody made leave: those of one server, or all. */
export function dismissBotsOf(backend: Backend, personId: string, room?: string) {
  const { tables, hub } = backend;
  for (const bot of tables.bots.filter(({ by_id }) => by_id === personId)) {
    if (room && bot.room !== room) continue;
    post(backend, {
      channel_id: bot.channel_id,
      author_id: personId,
      kind: 'dismissed',
      data: { bot: bot.name },
    });
    // The row stays, since its messages are signed with the name.
    tables.bots.patch(bot.id, { room: '' });
    forgetBot(backend, bot.id);
    hub.fire(`bots:room:${bot.room}`);
  }
}
