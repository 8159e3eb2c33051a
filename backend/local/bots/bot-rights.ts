import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { isPermitted } from '#backend/local/shared/rights.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';

/** A bot that still works, and that the person meets somewhere. */
export function requireBot({ tables, me }: Pick<Call, 'tables' | 'me'>, id: string): BotRow {
  const bot = tables.bots.get(id);
  if (!bot?.room || !knowsBot(tables, me._id, bot)) throw notFound('bot');
  return bot;
}

/** Its maker may change it and read its files, and so may who manages the bots of its server. */
export const mayChangeBot = ({ tables, me }: Pick<Call, 'tables' | 'me'>, bot: BotRow): boolean =>
  bot.by_id === me._id || isPermitted(tables, me, bot.channel_id, 'can_manage_bots');

export function requireOwnBot(call: Pick<Call, 'tables' | 'me'>, id: string): BotRow {
  const bot = requireBot(call, id);
  if (!mayChangeBot(call, bot)) throw forbidden("You can't change this bot.");
  return bot;
}

/** Whoever asked for a reply or made its bot steers it, and so do those with the permission. */
export const steers = (
  { me, tables }: Pick<Call, 'tables' | 'me'>,
  row: MessageRow & { kind: 'bot' },
  permission?: PermissionName,
): boolean =>
  row.data.for_id === me._id ||
  tables.bots.get(row.author_id)?.by_id === me._id ||
  (permission !== undefined && isPermitted(tables, me, row.channel_id, permission));
