/** The bots of a project, and how each of them stands. */

import { mayChangeBot } from '#backend/local/bots/bot-rights.ts';
import { routingOf } from '#backend/local/bots/models/bot-routing.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ProjectRow, WorkerRow, WorkRecord } from '#backend/local/projects/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import { botText } from '#backend/records/bot-reply.ts';
import type { PlanStep, ProjectBot } from '#backend/records/project.ts';
import { linkToChannel } from '#common/texts/chat-dialect/channel-link.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

const SAID_LENGTH = 300;

/** Whoever looks at it. */
type Reader = Pick<Call, 'tables' | 'me'>;

export const workersIn = ({ workers }: Tables, groupId: string): WorkerRow[] =>
  workers.filter(({ group_id }) => group_id === groupId);

const ITEM = /^\s*(?:[-*+]|\d+[.)])\s+(?:\[[ x]\]\s*)?/i;

/** Reading them takes a while, and a project shows those of all its bots at each change. */
const linesRead = new WeakMap<WorkRecord, string[]>();

/** What a bot works through: the list in a ticket, or else each of its lines. */
export function linesOf(ticket: WorkRecord): string[] {
  const known = linesRead.get(ticket);
  if (known) return known;
  const written = ticket.detail.split('\n').filter((line) => line.trim());
  const items = written.filter((line) => ITEM.test(line));
  const lines = (items.length ? items : written).map((line) => snippet(line.replace(ITEM, '')));
  linesRead.set(ticket, lines);
  return lines;
}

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
  const { thread_id, leader_id, ticket_id, asker_id, done } = worker;
  const said = saidBy(tables, bot.id, thread_id);
  const ticket = tables.work.get(ticket_id);
  const lines = ticket ? linesOf(ticket) : [];
  const isOver = ticket?.status === 'done';
  // It stays at what it asks about until it has an answer.
  const asked = lines.indexOf(openQuestion(tables, bot.id, project.id)?.title ?? '');
  const current = asked < 0 ? done : asked;
  const doing = isOver ? '' : (lines[current] ?? '');
  return {
    ...commonOf(call, bot, said),
    status: statusOf(tables, project, worker, said.open),
    task: ticket?.title ?? '',
    doing,
    threadId: thread_id,
    threadUrl: linkToChannel(bot.room, project.id, thread_id),
    askedBy: authorName(tables, asker_id),
    ...(leader_id !== bot.id && { leaderId: leader_id }),
    ...(lines.length > 0 && {
      steps: lines.map((text, index) => ({
        text,
        status: stepStatus(isOver ? lines.length : current, index),
      })),
    }),
  };
}

function stepStatus(current: number, index: number): PlanStep['status'] {
  if (index < current) return 'done';
  return index === current ? 'active' : 'pending';
}

function statusOf(
  tables: Tables,
  { paused }: ProjectRow,
  { bot_id, group_id, thread_id, ticket_id, wants, failed }: WorkerRow,
  reply: MessageRow | undefined,
): ProjectBot['status'] {
  if (asksSomething(tables, bot_id, group_id) || waitsIn(reply)) return 'waiting';
  if (reply) return 'working';
  if (failed) return 'error';
  // It goes on once its thread is taken back.
  const isPutAway = tables.threads.get(thread_id)?.archived;
  if (wants && !isPutAway) return paused ? 'paused' : 'working';
  return tables.work.get(ticket_id)?.status === 'done' ? 'done' : 'idle';
}

const openQuestion = ({ work }: Tables, botId: string, groupId: string) =>
  work.find(
    ({ by, kind, status, group_id }) =>
      by === botId && kind === 'decision' && status === 'pending' && group_id === groupId,
  );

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
  const open = [...tables.messages.unfinished]
    .flatMap((id) => tables.messages.get(id) ?? [])
    .find((row) => row.channel_id === placeId && isOwn(row));
  const last = rows.findLast(
    (row) => isOwn(row) && row !== open && row.kind === 'bot' && botText(row.data),
  );
  const text = last?.kind === 'bot' ? botText(last.data) : '';
  return {
    text: text.slice(0, SAID_LENGTH),
    at: rows.findLast(isOwn)?.created_at,
    open,
  };
}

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
