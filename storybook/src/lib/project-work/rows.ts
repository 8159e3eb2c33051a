/*
 * Splits a project's records into tickets and questions and gives each row the group it is listed
 * under. Tickets come first, then the questions without a listed ticket, both in the order of the
 * records.
 */
import type { ProjectRecord, ProjectWork } from '#backend/records/project.ts';

export type WorkRow = {
  id: string;
  title: string;
  type: 'Ticket' | 'Question';
  group: 'Waiting for you' | 'Paused' | 'Tickets' | 'Answered';
  record: ProjectRecord;
};

/** A project's tickets, and the questions that belong to none. A ticket stands for those about it. */
export function projectRows({
  records,
  paused,
}: Pick<ProjectWork, 'records' | 'paused'>): WorkRow[] {
  const tickets = records.filter(({ kind }) => kind === 'goal');
  const questions = records.filter(({ kind }) => kind === 'decision');
  const ids = new Set(tickets.map(({ id }) => id));
  // Questions without a ticket put `undefined` in here, which matches no ticket's id.
  const asked = new Set(
    questions.filter(({ status }) => status === 'pending').map(({ goalId }) => goalId),
  );
  // A pending question outweighs the pause, so a paused project still shows what waits for an
  // answer. An answered question leaves its ticket's group as it was.
  return [
    ...tickets.map((record) =>
      rowOf(
        record,
        'Ticket',
        asked.has(record.id) ? 'Waiting for you' : paused ? 'Paused' : 'Tickets',
      ),
    ),
    ...questions
      .filter(({ goalId }) => goalId === undefined || !ids.has(goalId))
      .map((record) =>
        rowOf(record, 'Question', record.status === 'pending' ? 'Waiting for you' : 'Answered'),
      ),
  ];
}

const rowOf = (record: ProjectRecord, type: WorkRow['type'], group: WorkRow['group']): WorkRow => ({
  id: record.id,
  title: record.title,
  type,
  group,
  record,
});
