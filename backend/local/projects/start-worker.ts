import { post } from '#backend/local/messages/posting.ts';
import { changeThread, startPost } from '#backend/local/messages/threads.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { ProjectRow, WorkerRow, WorkRecord } from '#backend/local/projects/tables.ts';
import { teamName } from '#backend/local/projects/team-name.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { isAtWork, planOf, workerOn } from '#backend/local/projects/ticket-work.ts';
import { settleQuestions } from '#backend/local/projects/work-records.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { tellBot } from '#backend/local/shared/bots.ts';
import type { BotRow, MessageRow } from '#backend/local/storage/rows.ts';

/**
 * Who is given a ticket, if that is a bot of its project, begins to work on it. Where the ticket only comes
 * back, as after an undo, its work goes on as it was left.
 */
export function followTicket(
  backend: Backend,
  ticket: WorkRecord,
  before: WorkRecord | undefined,
  askerId: string,
) {
  const { tables } = backend;
  const { id, owner, group_id } = ticket;
  const project = tables.projects.get(group_id);
  if (!project || owner === undefined || !isAtWork(ticket)) return;
  if (owner !== project.coordinator_id && tables.workers.get(owner)?.group_id !== group_id) return;
  const worker = workerOn(tables, id);
  if (worker && worker.leader_id === owner && before?.owner === owner) {
    const isReopened = before.status === 'done' && endedBy(before) === worker.bot_id;
    const hasMore = isReopened && planOf(tables, worker).current !== undefined;
    if (!hasMore) {
      if (worker.wants) takeBack(backend, worker);
      return;
    }
  }
  startWorker(backend, project, ticket, { leaderId: owner, askerId });
  settleQuestions(backend, ticket);
}

/** Who set it to done. */
const endedBy = ({ changes = [] }: WorkRecord) =>
  changes.findLast(({ field }) => field === 'status')?.by;

/**
 * Has a bot work on a ticket, in a thread of its own. One that began before goes on.
 *
 * Without a leader it works for itself.
 */
export function startWorker(
  backend: Backend,
  project: ProjectRow,
  ticket: WorkRecord,
  { leaderId, askerId, hops }: { leaderId?: string; askerId: string; hops?: number },
): WorkerRow {
  const { tables, now } = backend;
  const known = workerOn(tables, ticket.id);
  const bot = known ? undefined : makeWorker(backend, project, ticket, askerId);
  const botId = known?.bot_id ?? bot?.id ?? '';
  const worker: WorkerRow = {
    bot_id: botId,
    group_id: project.id,
    thread_id: known?.thread_id ?? openThread(backend, project, ticket),
    ticket_id: ticket.id,
    leader_id: leaderId ?? botId,
    asker_id: askerId,
    hops: known?.hops ?? hops ?? 1,
    done: known?.done ?? [],
    wants: true,
    due_at: now(),
  };
  tables.workers.set(botId, worker);
  takeBack(backend, worker);
  tellProject(backend, project.id);
  return worker;
}

/** Has a bot go on, from now on for whoever wants it to. */
export function wakeWorker(backend: Backend, worker: WorkerRow, asker_id: string) {
  const { tables, now } = backend;
  const { bot_id, group_id } = worker;
  tables.workers.patch(bot_id, {
    asker_id,
    wants: true,
    goes_on: true,
    due_at: now(),
  });
  takeBack(backend, worker);
  tellProject(backend, group_id);
}

/** Whoever has a turn tried again has the work go on for them. */
export function takeOver({ tables }: Backend, reply: MessageRow, asker_id: string) {
  const worker = tables.workers.get(reply.author_id);
  if (worker && worker.ticket_id === reply.request_id)
    tables.workers.patch(reply.author_id, { asker_id });
}

/** Nothing goes on in a thread that was put away. */
function takeBack(backend: Backend, { thread_id }: WorkerRow) {
  const isPutAway = backend.tables.threads.get(thread_id)?.archived;
  if (isPutAway) changeThread(backend, thread_id, { archived: false });
}

function makeWorker(
  backend: Backend,
  project: ProjectRow,
  { title }: WorkRecord,
  askerId: string,
): BotRow {
  const { tables } = backend;
  const room = tables.channels.get(project.id)?.server_id ?? '';
  const bot: BotRow = {
    id: crypto.randomUUID(),
    name: teamName(tables, project.id),
    room,
    channel_id: project.id,
    by_id: askerId,
    by: authorName(tables, askerId),
    prompt: title,
    task: title,
    paused: false,
    teammate: true,
    worker: 'thread',
  };
  tables.bots.set(bot.id, bot);
  tellBot(backend, bot);
  return bot;
}

/** It begins with what is to be done, in the words of the coordinator. */
function openThread(backend: Backend, project: ProjectRow, ticket: WorkRecord): string {
  const { tables, now } = backend;
  const { _id, starter_id } = startPost(backend, project.id, { title: ticket.title, at: now() });
  tables.threads.patch(_id, { card: ticket.id });
  const text = [`**${ticket.title}**`, ticket.detail].filter(Boolean).join('\n\n');
  post(backend, {
    _id: starter_id,
    channel_id: _id,
    author_id: project.coordinator_id,
    kind: 'bot',
    data: { status: 'done', parts: [{ type: 'text', text }] },
  });
  return _id;
}
