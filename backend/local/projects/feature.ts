/*
 * Ties projects to the rest of the backend. Starting it runs `nameOldSteps` once over the tables,
 * then listens to message changes, removals and hub topics, and returns the procedures under
 * `projects` and `groups`. Message changes reach a project only when `standing` differs before and
 * after, which keeps a streaming bot from causing a flood of notices.
 */
import { attention } from '#backend/local/projects/attention.ts';
import { forgetWork } from '#backend/local/projects/forget.ts';
import { groupProcedures } from '#backend/local/projects/group-procedures.ts';
import { library } from '#backend/local/projects/library.ts';
import { memoryProcedures } from '#backend/local/projects/memory.ts';
import { nameOldSteps } from '#backend/local/projects/old-steps.ts';
import { projectProcedures } from '#backend/local/projects/procedures.ts';
import { seedProjects } from '#backend/local/projects/seed.ts';
import { projectSettings } from '#backend/local/projects/settings.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { scheduleProcedures } from '#backend/local/schedules/procedures.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';

export const projects: Feature = {
  seed: seedProjects,
  start(backend) {
    const { tables, records, events, hub } = backend;
    records.together(() => nameOldSteps(tables));
    tables.messages.changes.listen(({ before, row }) => {
      // A deleted message has no `row`, so its place is taken from `before`.
      const placeId = (row ?? before)?.channel_id ?? '';
      const groupId = tables.threads.get(placeId)?.parent_id ?? placeId;
      if (!tables.projects.has(groupId) || standing(before) === standing(row)) return;
      tellProject(backend, groupId);
    });
    events.removed.listen((id) => forgetWork(backend, id));
    // What somebody may do in a project hangs on how they stand in its server.
    const leave = hub.listen(({ topics }) => {
      // Fires only `project:channel:` topics, which this listener doesn't react to, so it can't
      // set itself off again.
      for (const id of tables.projects.keys()) {
        const server = `server:${tables.channels.get(id)?.server_id}`;
        const isChanged = topics.has(`members:${server}`) || topics.has(`grants:${server}`);
        if (isChanged) hub.fire(`project:channel:${id}`);
      }
    });
    return {
      close: leave,
      procedures: {
        projects: {
          ...projectProcedures,
          ...projectSettings,
          ...memoryProcedures,
          ...library,
          ...attention,
        },
        groups: { ...groupProcedures, ...scheduleProcedures },
      },
    };
  },
};

/** What a project shows of a message: it isn't told of each word that a bot writes. */
function standing(row: MessageRow | undefined): string | undefined {
  if (!row) return;
  const parts = row.kind === 'bot' ? row.data.parts : [];
  const held = parts.filter((part) => part.type === 'approval' && part.status === 'pending');
  // An unfinished reply with one open approval gives "false,true,0,1". Once that is answered it
  // gives "false,true,0,0", and the project is told. A message that is new or deleted has
  // undefined on one side, so it always differs.
  return [!!row.removed_at, isUnfinished(row), row.files.length, held.length].join();
}
