/** What the bots of the workshop's project go by from the start, where nobody has written anything else. */
import { FIRST_PROJECT, INSTRUCTIONS, MEMORY } from '#backend/local/projects/first-projects.ts';
import { memoryOf } from '#backend/local/projects/memory.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Feature } from '#backend/local/shared/feature.ts';

const HOUR_MS = 3_600_000;

function write({ tables, now }: Backend) {
  const server = tables.servers.find(({ for_everybody }) => for_everybody);
  const channel = tables.channels.find(
    ({ name, server_id }) => name === FIRST_PROJECT && server_id === server?._id,
  );
  const project = tables.projects.get(channel?._id ?? '');
  if (!project) return;
  const { id, by_id, coordinator_id, instructions } = project;
  const ago = (hours: number) => now() - hours * HOUR_MS;
  if (!instructions) {
    tables.projects.patch(id, { instructions: { text: INSTRUCTIONS, by_id, at: ago(72) } });
  }
  // Where these very instructions are there already, somebody has deleted the files.
  if (memoryOf(tables, id).length || instructions?.by_id === by_id) return;
  for (const { ago: hours, ...words } of MEMORY) {
    const own = crypto.randomUUID();
    const file = { ...words, id: own, at: ago(hours), group_id: id, by_id: coordinator_id };
    tables.projectMemory.set(own, file);
  }
}

export const projectWords: Feature = {
  seed: (backend, save) => save(() => write(backend)),
  start: () => ({}),
};
