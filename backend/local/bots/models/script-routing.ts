/*
 * Builds the routing note of a reply that a script writes, with the model that routing would have
 * picked told only in its reason.
 */
import { chooseModel } from '#backend/local/bots/models/bot-routing.ts';
import { CATALOG } from '#backend/local/bots/models/catalog.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';
import { readConnectorCommand } from '#common/connector-command.ts';

/** Names the script that answers, and tells which model would have. */
export function scriptRouting(tables: Tables, bot: BotRow, request: string): BotReply['routing'] {
  // A connector command returns before any model is chosen, so its reason names none.
  if (readConnectorCommand(request)) {
    return { model: 'plenora/script', reason: 'The command itself says which tool to use.' };
  }
  const { model, reason } = chooseModel(tables, bot, request);
  // An id that the catalogue lacks serves as its own name.
  const name = CATALOG.models.find(({ id }) => id === model)?.name ?? model;
  return {
    model: 'plenora/script',
    reason: `${name} was chosen: ${reason} Without a model key, ${bot.name} follows a script.`,
  };
}
