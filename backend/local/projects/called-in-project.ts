import { findPayer, keyAt } from '#backend/local/billing/payers.ts';
import { audienceOf, knownTo } from '#backend/local/bot-things/audience.ts';
import { thinkingModel } from '#backend/local/minds/thinking-model.ts';
import { saidTo } from '#backend/local/orders/said-to.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import { wakeWorker } from '#backend/local/projects/start-worker.ts';
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import { saidBy } from '#backend/local/projects/team.ts';
import { isOnTicket } from '#backend/local/projects/ticket-work.ts';
import { isForCoordinator, overheardWish } from '#backend/local/projects/wishes.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Account, BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { readConnectorCommand } from '#common/connector-command.ts';

/**
 * The bots of a project that answer what somebody writes there. With `onlyWishes`, scripts don't answer
 * plain talk, and with `isElsewhere` nothing but what is said to them, or worth a suggestion.
 *
 * A ticket's bot without a model isn't among them: it is woken, and goes on with its script by itself.
 */
export function projectBotsCalled(
  backend: Backend,
  { channel_id, text }: Pick<MessageRow, 'channel_id' | 'text'>,
  asker: Account,
  { onlyWishes = false, isElsewhere = false } = {},
): BotRow[] {
  const { tables } = backend;
  const thread = tables.threads.get(channel_id);
  const project = tables.projects.get(thread?.parent_id ?? channel_id);
  if (!project || project.paused || !mayEdit(tables, asker._id, project.id)) return [];
  const thinks = (bot: BotRow) => thinksAbout(backend, bot, { channel_id, text }, asker);
  const isCommand = readConnectorCommand(text) !== undefined;
  if (!thread) {
    const bot = tables.bots.get(project.coordinator_id);
    // Where nobody else has written yet, it is the coordinator whom people speak with.
    const isAlone = tables.messages
      .in(channel_id)
      .every(({ kind, author_id }) => kind !== 'text' || author_id === asker._id);
    const name = bot?.name ?? '';
    const isAsked = isElsewhere
      ? saidTo(name, text) !== undefined || overheardWish(text) !== undefined
      : isCommand || (isAlone && !onlyWishes) || isForCoordinator(name, text);
    return bot?.room && (thinks(bot) || isAsked) ? [bot] : [];
  }
  const worker = tables.workers.find(({ thread_id }) => thread_id === channel_id);
  const bot = tables.bots.get(worker?.bot_id ?? '');
  if (!worker || !bot?.room) return [];
  if (isCommand || thinks(bot)) return [bot];
  // Its script goes on where it stopped.
  const isBusy = worker.wants || saidBy(tables, bot.id, channel_id).open;
  if (!isBusy && isOnTicket(tables, worker)) wakeWorker(backend, worker, asker._id);
  return [];
}

/** Whether a model answers it, and no script. */
export function thinksAbout(
  backend: Backend,
  bot: BotRow,
  { channel_id: placeId, text }: Pick<MessageRow, 'channel_id' | 'text'>,
  asker: Account,
): boolean {
  const payer = findPayer(backend, { bot, asker, placeId, unasked: false });
  // Where nobody pays, the bot itself says why.
  const key = 'error' in payer ? keyAt(backend.tables, asker, placeId) : payer.key;
  return thinkingModel(backend, bot, text, key) !== undefined;
}

/** Whether what is said in a channel is for a project as well. Others may have come to that since. */
export const listensTo = (
  tables: Tables,
  { id, listening }: ProjectRow,
  channelId: string,
): boolean =>
  listening.some(({ channel_id }) => channel_id === channelId) &&
  knownTo(tables, audienceOf(tables, id))(channelId).isKnown;
