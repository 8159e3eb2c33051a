import type { ProjectRecord } from '#backend/records/project.ts';

const PREFIX_LENGTH = 3;

/** What people call each ticket, such as "PAY-12", in the order in which they were made. */
export function ticketRefs(
  tickets: readonly Pick<ProjectRecord, 'id' | 'at' | 'number'>[],
  projectName = '',
): Map<string, string> {
  const letters = projectName.normalize('NFKD').replace(/[^a-z\d]/gi, '');
  const prefix = letters.slice(0, PREFIX_LENGTH).toUpperCase() || 'T';
  let highest = tickets.reduce((most, { number = 0 }) => Math.max(most, number), 0);
  return new Map(
    tickets
      .toSorted((a, b) => a.at - b.at || byId(a, b))
      .map(({ id, number }) => [id, `${prefix}-${number ?? ++highest}`]),
  );
}

const collator = new Intl.Collator();

export const byId = (a: { id: string }, b: { id: string }) => collator.compare(a.id, b.id);
