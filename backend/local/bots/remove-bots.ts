import { dropShared } from '#backend/local/bots/sharing/shared-bots.ts';
import { dismissBot } from '#backend/local/servers/dismiss-bots.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** The bots that lived in a place that is gone leave; others only work there no longer. */
export function removeBotsIn(backend: Backend, placeId: string) {
  const { tables } = backend;
  for (const bot of [...tables.bots.values()]) {
    if (bot.channel_id === placeId) {
      dismissBot(backend, bot, bot.by_id);
      // Nothing is left that its name signs.
      if (!bot.groups?.length) tables.bots.delete(bot.id);
    } else if (bot.groups?.includes(placeId)) {
      tables.bots.patch(bot.id, { groups: bot.groups.filter((id) => id !== placeId) });
    }
  }
}

/** What was kept for a bot goes with it, and so do links of whoever is gone. */
export function dropKept({ tables }: Backend, botId: string) {
  tables.botModels.delete(botId);
  dropShared(tables, botId);
  for (const { id } of tables.tools.filter(({ bot_id }) => bot_id === botId)) {
    tables.tools.delete(id);
  }
}

/** Those made for one job leave by themselves. */
export function endQuickBots(backend: Backend) {
  const { tables, records, now } = backend;
  const over = tables.bots.filter(
    ({ room, expires_at }) => room && expires_at && expires_at <= now(),
  );
  for (const bot of over) records.together(() => dismissBot(backend, bot));
}
