/** Keeps the bots of projects at work: the clock gives each its next turn, once nothing stands against it. */
import type { Pip } from '#backend/local/bots/pip.ts';
import { stepsTaken } from '#backend/local/bots/steps-taken.ts';
import { authorName } from '#backend/local/people/people.ts';
import { answerMissed } from '#backend/local/projects/answer-missed.ts';
import { listensTo, projectBotsCalled } from '#backend/local/projects/called-in-project.ts';
import { orderOf } from '#backend/local/projects/order-of.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import type { ProjectRow, WorkerRow } from '#backend/local/projects/tables.ts';
import { asksSomething, saidBy } from '#backend/local/projects/team.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { isOnTicket } from '#backend/local/projects/ticket-work.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

export function workOnTickets(backend: Backend, pip: Pip) {
  const { tables, records, now } = backend;
  for (const project of tables.projects.values()) {
    if (project.paused) continue;
    if (project.missed_since !== undefined) answerMissed(backend, pip, project);
    if (project.restart_by !== undefined) restart(backend, pip, project);
    else if (project.turn) coordinate(backend, pip, project);
  }
  for (const worker of tables.workers.values()) {
    if (!worker.wants) continue;
    const { bot_id, group_id, thread_id, ticket_id, asker_id } = worker;
    const { open } = saidBy(tables, bot_id, thread_id);
    if (!isOnTicket(tables, worker)) {
      const by = tables.work.get(ticket_id)?.changes?.at(-1)?.by ?? '';
      // It has ended its ticket itself, and still says so.
      if (!open || by === bot_id) continue;
      records.together(() => {
        pip.stop(open._id, authorName(tables, by));
        // Nobody has told it to stop for good: it goes on if the ticket comes back.
        tables.workers.patch(bot_id, { wants: true });
      });
      continue;
    }
    if (open) continue;
    if (!mayEdit(tables, asker_id, group_id)) {
      // Whoever answers it or writes to it next has it go on.
      rest(backend, worker);
      continue;
    }
    const bot = tables.bots.get(bot_id);
    const asker = tables.accounts.get(asker_id);
    const isFree =
      worker.due_at <= now() &&
      !tables.projects.get(group_id)?.paused &&
      !tables.threads.get(thread_id)?.archived &&
      !asksSomething(tables, bot_id, group_id);
    if (!isFree || !bot?.room || !asker) continue;
    records.together(() => {
      // This turn knows all that has been answered by now.
      tables.workers.patch(bot_id, { goes_on: false });
      const last = tables.messages.in(thread_id).findLast((row) => row.request_id === ticket_id);
      const hasFailed = last?.kind === 'bot' && last.data.status === 'error';
      pip.ask(bot, asker, {
        channel_id: thread_id,
        text: orderOf(tables, ticket_id),
        request_id: ticket_id,
        ...(hasFailed && { steps_taken: stepsTaken(last) }),
      });
    });
  }
}

/** Gives a coordinator the turn that waits for it. */
function coordinate(
  { tables, records }: Backend,
  pip: Pip,
  { id, coordinator_id, turn }: ProjectRow,
) {
  if (saidBy(tables, coordinator_id, id).open) return;
  const bot = tables.bots.get(coordinator_id);
  const asker = tables.accounts.get(turn?.asker_id ?? '');
  records.together(() => {
    tables.projects.patch(id, { turn: undefined });
    if (bot?.room && asker && turn?.text) pip.ask(bot, asker, { channel_id: id, text: turn.text });
  });
}

/** Has a coordinator begin anew what it is at, or what has failed. */
function restart(
  { tables, records }: Backend,
  pip: Pip,
  { id, coordinator_id, restart_by = '' }: ProjectRow,
) {
  const bot = tables.bots.get(coordinator_id);
  const asker = tables.accounts.get(restart_by);
  const { open } = saidBy(tables, coordinator_id, id);
  const last = tables.messages.in(id).findLast(({ author_id }) => author_id === coordinator_id);
  const hasFailed = last?.kind === 'bot' && last.data.status === 'error' && !last.removed_at;
  const reply = open ?? (hasFailed ? last : undefined);
  const text = reply && pip.requestOf(reply);
  records.together(() => {
    tables.projects.patch(id, { restart_by: undefined });
    if (open) pip.stop(open._id, authorName(tables, restart_by));
    if (!bot?.room || !asker || !text) return;
    const { request_id, earlier_ids = [] } = reply;
    const request = request_id && { request_id, earlier_ids };
    // Read anew: a step that was under way was stopped just now.
    const steps_taken = stepsTaken(tables.messages.get(reply._id) ?? reply);
    pip.ask(bot, asker, { channel_id: id, text, steps_taken, ...request });
  });
}

function rest(backend: Backend, { bot_id, group_id }: WorkerRow) {
  backend.tables.workers.patch(bot_id, { wants: false, goes_on: false });
  tellProject(backend, group_id);
}

/** After a turn: a script goes on by itself, a model has done what it could. */
export function hearWorker(backend: Backend, { author_id, request_id, kind, data }: MessageRow) {
  const { tables } = backend;
  const worker = tables.workers.get(author_id);
  if (!worker || kind !== 'bot') return;
  const { goes_on = false, ...held } = worker;
  if (request_id === worker.ticket_id) {
    const failed = data.status === 'error';
    tables.workers.set(author_id, { ...held, failed, wants: goes_on && !failed && !data.stopped });
  } else if (goes_on) {
    // It has only answered somebody, perhaps in the middle of its work.
    tables.workers.patch(author_id, { wants: true });
  }
  tellProject(backend, worker.group_id);
}

/** What people write in another channel that a project listens to is for its coordinator, too. */
export function listenFor(backend: Backend, pip: Pip, message: MessageRow) {
  const { tables } = backend;
  const { _id: request_id, channel_id, author_id, kind, text } = message;
  const asker = tables.accounts.get(author_id);
  if (kind !== 'text' || !asker) return;
  for (const project of tables.projects.values()) {
    if (!listensTo(tables, project, channel_id)) continue;
    const { id } = project;
    const said = { channel_id: id, text };
    for (const bot of projectBotsCalled(backend, said, asker, { isElsewhere: true })) {
      pip.ask(bot, asker, { channel_id: id, text, request_id });
    }
  }
}
