import { post } from '#backend/local/messages/posting.ts';
import { changeThread, startPost } from '#backend/local/messages/threads.ts';
import { authorName } from '#backend/local/people/people.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import type { ProjectRow, WorkerRow, WorkRecord } from '#backend/local/projects/tables.ts';
import { teamName } from '#backend/local/projects/team-name.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { tellBot } from '#backend/local/shared/bots.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

const AT_WORK = ['open', 'in_progress'];

/** Whether the ticket is still with whom the bot works for. */
export function isOnTicket({ work }: Tables, { ticket_id, leader_id }: WorkerRow): boolean {
  const ticket = work.get(ticket_id);
  return !!ticket && ticket.owner === leader_id && AT_WORK.includes(ticket.status);
}

/** Who is given a ticket, if that is a bot of its project, begins to work on it. */
export function followTicket(backend: Backend, ticket: WorkRecord, askerId: string) {
  const { tables } = backend;
  const { owner, group_id, status } = ticket;
  const project = tables.projects.get(group_id);
  if (!project || owner === undefined || !AT_WORK.includes(status)) return;
  if (owner !== project.coordinator_id && tables.workers.get(owner)?.group_id !== group_id) return;
  startWorker(backend, project, ticket, { leaderId: owner, askerId });
}

/**
 * Has a bot work on a ticket, in a thread of its own. One that began before goes on.
 *
 * Without a leader it works for itself.
 */
export function startWorker(
  backend: Backend,
  project: ProjectRow,
  ticket: WorkRecord,
  { leaderId, askerId }: { leaderId?: string; askerId: string },
): WorkerRow {
  const { tables, now } = backend;
  const known = tables.workers.find(({ ticket_id }) => ticket_id === ticket.id);
  const bot = known ? undefined : makeWorker(backend, project, ticket, askerId);
  const botId = known?.bot_id ?? bot?.id ?? '';
  const worker: WorkerRow = {
    bot_id: botId,
    group_id: project.id,
    thread_id: known?.thread_id ?? openThread(backend, project, ticket),
    ticket_id: ticket.id,
    leader_id: leaderId ?? botId,
    asker_id: askerId,
    done: known?.done ?? 0,
    wants: true,
    due_at: now(),
  };
  tables.workers.set(botId, worker);
  takeBack(backend, worker);
  tellProject(backend, project.id);
  return worker;
}

/** Has a bot go on: for `byId`, where whoever it works for may not ask it any more. */
export function wakeWorker(backend: Backend, worker: WorkerRow, byId: string) {
  const { tables, now } = backend;
  const { bot_id, group_id, asker_id } = worker;
  tables.workers.patch(bot_id, {
    asker_id: mayEdit(tables, asker_id, group_id) ? asker_id : byId,
    wants: true,
    goes_on: true,
    due_at: now(),
  });
  takeBack(backend, worker);
  tellProject(backend, group_id);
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
