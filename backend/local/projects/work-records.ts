/** Tickets, questions and suggestions: making and changing them, for people and bots alike. */

import { reworded, stepsOf } from '#backend/local/projects/steps.ts';
import type { WorkRecord } from '#backend/local/projects/tables.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { workerOn } from '#backend/local/projects/ticket-work.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { ProjectRecord, TicketChange } from '#backend/records/project.ts';
import { ticketSlug } from '#common/ticket-slug.ts';

/** The last of them tell who changed what; older ones nobody reads. */
const MOST_CHANGES = 50;

const FIELDS = ['title', 'detail', 'status', 'owner'] as const;

export const recordsOf = ({ work }: Tables, groupId: string): WorkRecord[] =>
  work.filter(({ group_id }) => group_id === groupId);

export const projectRecord = ({ group_id, step, ...record }: WorkRecord): ProjectRecord => record;

type NewRecord = Pick<WorkRecord, 'group_id' | 'kind' | 'title' | 'by'> & Partial<WorkRecord>;

/** Without a key of its own it gets one made of its title. */
export function addRecord(backend: Backend, fields: NewRecord): WorkRecord {
  const { tables, now } = backend;
  const { group_id, title } = fields;
  const taken = recordsOf(tables, group_id).map((other) => other.key);
  const key = fields.key ?? ticketSlug(title, taken);
  if (taken.includes(key)) {
    throw new Refusal(409, 'KEY_TAKEN', 'Something else in this project is called so by now.');
  }
  const record: WorkRecord = {
    id: crypto.randomUUID(),
    version: 1,
    detail: '',
    status: 'open',
    at: now(),
    reviews: [],
    responses: [],
    ...fields,
    key,
    ...(fields.kind === 'goal' && { number: nextNumber(tables, group_id) }),
  };
  tables.work.set(record.id, record);
  tellProject(backend, group_id);
  backend.events.ticketed.emit(record);
  return record;
}

/** A ticket keeps its number, whatever becomes of the others. */
function nextNumber({ projects }: Tables, groupId: string): number {
  const numbered = (projects.get(groupId)?.numbered ?? 0) + 1;
  if (projects.has(groupId)) projects.patch(groupId, { numbered });
  return numbered;
}

export type TicketEdit = Partial<Pick<ProjectRecord, 'title' | 'detail' | 'status'>> & {
  /** Null for nobody. */
  owner?: string | null | undefined;
};

/** Changes a ticket, and notes who did; nothing changes where all is so already. */
export function editTicket(
  backend: Backend,
  ticket: WorkRecord,
  edit: TicketEdit,
  by: string,
): WorkRecord {
  const { tables, now } = backend;
  const next = { ...ticket, ...edit, owner: edit.owner === undefined ? ticket.owner : edit.owner };
  const changes: TicketChange[] = FIELDS.filter(
    (field) => (next[field] ?? undefined) !== ticket[field],
  ).map((field) => {
    const to = next[field];
    // A description may be long, and nobody reads it there.
    return { field, ...(to && field !== 'detail' && { to }), by, at: now() };
  });
  if (!changes.length) return ticket;
  const { owner, ...fields } = next;
  const changed: WorkRecord = {
    ...fields,
    ...(owner && { owner }),
    version: ticket.version + 1,
    changes: [...(ticket.changes ?? []), ...changes].slice(-MOST_CHANGES),
  };
  tables.work.set(ticket.id, changed);
  if (changed.detail !== ticket.detail) followWords(backend, ticket, changed);
  settleQuestions(backend, changed);
  tellProject(backend, ticket.group_id);
  backend.events.ticketed.emit({ ...ticket, by });
  return changed;
}

/**
 * Nobody is asked any more about what is done, or by a bot that it was taken from. Once that is taken
 * back, what nobody has answered is asked again.
 */
export function settleQuestions(backend: Backend, ticket: WorkRecord) {
  const { tables } = backend;
  for (const { id, by, status } of questionsOn(tables, ticket)) {
    const worker = tables.workers.get(by);
    const isTaken = worker?.ticket_id === ticket.id && worker.leader_id !== ticket.owner;
    const next = isTaken || ticket.status === 'done' ? 'closed' : 'pending';
    if (status !== next && status !== 'answered') patchRecord(backend, id, { status: next });
  }
}

const questionsOn = ({ work }: Tables, ticket: WorkRecord): WorkRecord[] =>
  work.filter(({ kind, goalId }) => kind === 'decision' && goalId === ticket.id);

/** Steps that were done or asked about stay so when somebody rewords them. */
function followWords({ tables }: Backend, before: WorkRecord, after: WorkRecord) {
  const next = reworded(stepsOf(before), stepsOf(after));
  if (!next.size) return;
  const named = (id: string) => next.get(id) ?? id;
  const worker = workerOn(tables, after.id);
  if (worker) {
    const { bot_id, done, step } = worker;
    tables.workers.patch(bot_id, { done: done.map(named), step: step && named(step) });
  }
  for (const { id, step } of questionsOn(tables, after)) {
    if (step) tables.work.patch(id, { step: named(step) });
  }
}

export function patchRecord(backend: Backend, id: string, fields: Partial<WorkRecord>): WorkRecord {
  const { version = 0 } = backend.tables.work.get(id) ?? {};
  const record = backend.tables.work.patch(id, { ...fields, version: version + 1 });
  tellProject(backend, record.group_id);
  return record;
}
