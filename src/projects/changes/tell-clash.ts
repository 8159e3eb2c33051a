/*
 * Builds the error for a change that came too late, with one sentence for each field that clashed,
 * as in “Umbrellas”: ann moved it to Done first.
 */
import type { ProjectRecord } from '#backend/records/project.ts';
import type { TicketField } from '#src/projects/changes/ticket-changes.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';

/** Says who came first. */
export function tellClash(
  { title, status, owner, changes = [] }: ProjectRecord,
  fields: TicketField[],
  nameOf: (id: string) => string,
): Error {
  const whose = (id: string | undefined) => (id === undefined ? 'Somebody' : nameOf(id));
  const deeds: Record<TicketField, string> = {
    status: `moved it to ${projectStatus(status)} first.`,
    owner:
      owner === undefined ? 'took it off everybody first.' : `gave it to ${nameOf(owner)} first.`,
    title: 'renamed it first.',
    detail: 'changed its description first.',
  };
  const told = fields.map((field) => {
    // The latest change of the field is the one that stands. Where none is noted, `whose` falls
    // back to Somebody.
    const last = changes.findLast((change) => change.field === field);
    return `${whose(last?.by)} ${deeds[field]}`;
  });
  return new Error(`“${title}”: ${told.join(' ')}`);
}
