import type { Backend } from '#backend/local/shared/backend.ts';

/** Removes the bots that lived in a channel, with their lists. */
export function removeBotsIn({ tables, hub, events }: Backend, channelId: string) {
  for (const bot of tables.bots.filter(({ channel_id }) => channel_id === channelId)) {
    for (const { id } of tables.tools.filter(({ bot_id }) => bot_id === bot.id)) {
      tables.tools.delete(id);
    }
    tables.bots.delete(bot.id);
    hub.fire(`bots:room:${bot.room}`);
    events.removed.emit(bot.id);
  }
}
