import type { Backend } from '#backend/local/shared/backend.ts';
import { peopleIn } from '#backend/local/shared/rights.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

/** Tells everybody who can meet a bot that it is there, gone or different now. */
export function tellBot({ tables, hub }: Pick<Backend, 'tables' | 'hub'>, bot: BotRow) {
  const people = new Set([bot.by_id, ...peopleIn(tables, bot.room)]);
  hub.fire(
    `bots:room:${bot.room}`,
    `bots:key:${bot.id}`,
    ...[...people].map((id) => `bots:user:${id}`),
  );
}
