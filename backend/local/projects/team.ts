/** The bots of a project, and how each of them stands. */

import { mayChangeBot } from '#backend/local/bots/bot-rights.ts';
import { routingOf } from '#backend/local/bots/models/bot-routing.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ProjectRow, WorkerRow } from '#backend/local/projects/tables.ts';
import { isOnTicket, openQuestion, planOf } from '#backend/local/projects/ticket-work.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { botText } from '#backend/records/bot-reply.ts';
import type { ProjectBot } from '#backend/records/project.ts';
import { linkToChannel } from '#common/texts/chat-dialect/channel-link.ts';

/**
 * Cuts off whatever saidBy returns, so it limits an approval's wording as well as a bot's own
 * words.
 */
const SAID_LENGTH = 300;

/** Whoever looks at it. */
type Reader = Pick<Call, 'tables' | 'me'>;

export const workersIn = ({ workers }: Tables, groupId: string): WorkerRow[] =>
  workers.filter(({ group_id }) => group_id === groupId);

/**
 * The coordinator comes first, then the workers in the order of their table. A worker whose bot
 * row is gone is left out rather than shown half empty, and so is a missing coordinator, so the
 * list can be empty.
 */
export function teamOf(call: Reader, project: ProjectRow): ProjectBot[] {
  const { tables } = call;
  const coordinator = tables.bots.get(project.coordinator_id);
  const workers = workersIn(tables, project.id).flatMap((worker) => {
    const bot = tables.bots.get(worker.bot_id);
    return bot ? [workerOf(call, project, worker, bot)] : [];
  });
  return [...(coordinator ? [coordinatorOf(call, project, coordinator)] : []), ...workers];
}

function coordinatorOf(call: Reader, project: ProjectRow, bot: BotRow): ProjectBot {
  const { tables } = call;
  const said = saidBy(tables, bot.id, project.id);
  // A question outlives the reply that asked it. The coordinator therefore counts as waiting while
  // an answer is pending, even when it is writing nothing.
  const asks = asksSomething(tables, bot.id, project.id);
  return {
    ...commonOf(call, bot, said),
    status: asks || waitsIn(said.open) ? 'waiting' : said.open ? 'working' : 'idle',
    task: '',
    channelId: project.id,
    ...(bot.room && { threadUrl: linkToChannel(bot.room, project.id) }),
  };
}

function workerOf(call: Reader, project: ProjectRow, worker: WorkerRow, bot: BotRow): ProjectBot {
  const { tables } = call;
  const { thread_id, leader_id, ticket_id, asker_id } = worker;
  const said = saidBy(tables, bot.id, thread_id);
  // `current` is one of the very objects in `steps`, which is why comparing with === below finds
  // the active step. At most one step is active; once all are done there is none and `doing` is
  // empty.
  const { steps, isDone, current } = planOf(tables, worker);
  return {
    ...commonOf(call, bot, said),
    status: statusOf(tables, project, worker, said.open),
    task: tables.work.get(ticket_id)?.title ?? '',
    doing: current?.text ?? '',
    threadId: thread_id,
    threadUrl: linkToChannel(bot.room, project.id, thread_id),
    askedBy: authorName(tables, asker_id),
    ...(leader_id !== bot.id && { leaderId: leader_id }),
    ...(steps.length > 0 && {
      steps: steps.map((step) => ({
        text: step.text,
        status: isDone(step) ? 'done' : step === current ? 'active' : 'pending',
      })),
    }),
  };
}

/**
 * The first check that holds decides, so their order carries the meaning. A worker with `wants`
 * set and a question still pending shows 'waiting', not 'working', because people have to act
 * before it can.
 */
function statusOf(
  tables: Tables,
  { paused }: ProjectRow,
  worker: WorkerRow,
  reply: MessageRow | undefined,
): ProjectBot['status'] {
  const { bot_id, group_id, thread_id, ticket_id, wants, failed } = worker;
  if (asksSomething(tables, bot_id, group_id) || waitsIn(reply)) return 'waiting';
  if (reply) return 'working';
  // This has to come before isOnTicket, which is false for a finished ticket too: the other way
  // round, finished work would show as 'idle'.
  if (tables.work.get(ticket_id)?.status === 'done') return 'done';
  if (!isOnTicket(tables, worker)) return 'idle';
  // It goes on once its thread is taken back.
  const isPutAway = tables.threads.get(thread_id)?.archived;
  // `wants` outranks `failed`: a bot that is to try again after an error shows 'working', or
  // 'paused' in a project that rests. The error shows only when nothing more is planned or the
  // thread is put away.
  if (wants && !isPutAway) return paused ? 'paused' : 'working';
  return failed ? 'error' : 'idle';
}

/**
 * Looks through the whole project, not just one thread, so a question counts wherever the bot
 * stands.
 */
export const asksSomething = (tables: Tables, botId: string, groupId: string): boolean =>
  openQuestion(tables, botId, groupId) !== undefined;

const waitsIn = (reply: MessageRow | undefined): boolean =>
  reply?.kind === 'bot' &&
  reply.data.parts.some((part) => part.type === 'approval' && part.status === 'pending');

type Said = { text: string; at: number | undefined; open: MessageRow | undefined };

/** What a bot said last in a place, and what it is writing there. */
export function saidBy(tables: Tables, botId: string, placeId: string): Said {
  const rows = tables.messages.in(placeId);
  const isOwn = (row: MessageRow) => row.author_id === botId && !row.removed_at;
  // Ids in `unfinished` whose message no longer exists are dropped by the empty list.
  const open = [...tables.messages.unfinished]
    .flatMap((id) => tables.messages.get(id) ?? [])
    .find((row) => row.channel_id === placeId && isOwn(row));
  // The reply being written is passed over, so the previous words stay visible until it is
  // finished. Replies without text don't count either.
  const last = rows.findLast(
    (row) => isOwn(row) && row !== open && row.kind === 'bot' && botText(row.data),
  );
  const parts = open?.kind === 'bot' ? open.data.parts : [];
  const asks = parts.findLast((part) => part.type === 'approval' && part.status === 'pending');
  const said = last?.kind === 'bot' ? botText(last.data) : '';
  // Before its first words, what it waits for says more than its task.
  const text = said || (asks?.type === 'approval' ? asks.what : '');
  // `at` goes by the bot's newest message that wasn't removed, with or without text, and can thus
  // be later than the message that `text` comes from.
  return {
    text: text.slice(0, SAID_LENGTH),
    at: rows.findLast(isOwn)?.created_at,
    open,
  };
}

/**
 * The part that coordinator and workers share. The empty `doing` is only a default: workerOf
 * spreads this first and then puts its own value over it.
 */
function commonOf(call: Reader, bot: BotRow, said: Said) {
  const { model } = routingOf(call.tables, bot);
  return {
    id: bot.id,
    name: bot.name,
    role: bot.prompt,
    doing: '',
    lastSaid: said.text,
    ...(said.at !== undefined && { lastAt: said.at }),
    canEditModel: mayChangeBot(call, bot),
    ...(model && { model }),
  };
}
