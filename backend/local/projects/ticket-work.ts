/** How the work on a ticket stands. Its page, the lists, the cards and the bot itself all go by this. */
import { type Step, stepsOf } from '#backend/local/projects/steps.ts';
import type { WorkerRow, WorkRecord } from '#backend/local/projects/tables.ts';
import type { Tables } from '#backend/local/tables.ts';

const AT_WORK = ['open', 'in_progress'];

export const isAtWork = ({ status }: WorkRecord): boolean => AT_WORK.includes(status);

export const workerOn = ({ workers }: Tables, ticketId: string): WorkerRow | undefined =>
  workers.find(({ ticket_id }) => ticket_id === ticketId);

/** Whether the ticket is still with whom the bot works for. */
export function isOnTicket({ work }: Tables, { ticket_id, leader_id }: WorkerRow): boolean {
  const ticket = work.get(ticket_id);
  return !!ticket && ticket.owner === leader_id && isAtWork(ticket);
}

/** Whether somebody has yet to answer a question, and whoever asked it still wants to know. */
export const openQuestion = ({ work }: Tables, botId: string, groupId: string) =>
  work.find(
    ({ by, kind, status, group_id }) =>
      by === botId && kind === 'decision' && status === 'pending' && group_id === groupId,
  );

export type Plan = {
  steps: readonly Step[];
  isDone(step: Step): boolean;
  /** Nothing once all are done. */
  current: Step | undefined;
};

export function planOf(tables: Tables, { done, ticket_id, bot_id }: WorkerRow): Plan {
  const ticket = tables.work.get(ticket_id);
  const steps = ticket ? stepsOf(ticket) : [];
  const over = new Set(done);
  let asked: string | undefined;
  for (const { goalId, by, step, status } of tables.work.values()) {
    if (step === undefined || goalId !== ticket_id || by !== bot_id) continue;
    if (status === 'answered') over.add(step);
    if (status === 'pending') asked = step;
  }
  const isDone = ({ id }: Step) => ticket?.status === 'done' || over.has(id);
  const open = steps.filter((step) => !isDone(step));
  return { steps, isDone, current: open.find(({ id }) => id === asked) ?? open[0] };
}
