/*
 * Reads and saves a project's records through the `projects.get` query and the `projects.save`
 * call of the link passed in. `find` answers at once from what the query holds now, while `read`
 * goes through `readRecords`, which refetches first.
 */
import type { ProjectRecord } from '#backend/records/project.ts';
import type { createLink } from '#src/lib/backend/create-link.ts';
import type { TicketSources } from '#src/projects/changes/ticket-changes.ts';

type Link = Pick<ReturnType<typeof createLink>, 'live' | 'rpc'>;

const byId = (id: string) => (record: ProjectRecord) => record.id === id;

/** Tickets as a page has them, and as its backend does. */
export function ticketSources({ live, rpc }: Link) {
  const projectOf = (groupId: string) => live.query('projects.get', { groupId });

  async function readRecords(groupId: string): Promise<ProjectRecord[]> {
    const project = projectOf(groupId);
    await project.refetch();
    const { status, data, error } = project.getSnapshot();
    // Thrown, so that a failed refetch can't pass for a project without records.
    if (status === 'error') throw error;
    return data?.records ?? [];
  }

  return {
    readRecords,
    save: (input) => rpc.projects.save(input),
    find: (groupId, id) => projectOf(groupId).getSnapshot().data?.records.find(byId(id)),
    read: async (groupId, id) => (await readRecords(groupId)).find(byId(id)),
  } satisfies Partial<TicketSources> & { readRecords: unknown };
}
