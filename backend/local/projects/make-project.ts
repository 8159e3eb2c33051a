/*
 * Turns a channel into a project: it builds a coordinator bot and a project row that point at each
 * other, stores both, and then tells of them. The project takes the channel's own id, so a second
 * call for the same channel would write over the row that is there.
 */
import { authorName } from '#backend/local/people/people.ts';
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import { COORDINATOR } from '#backend/local/projects/team-name.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { tellBot } from '#backend/local/shared/bots.ts';
import type { BotRow, ChannelRow } from '#backend/local/storage/rows.ts';

export const coordinatorRole = (purpose: string): string =>
  `Coordinates this project: plans its tickets, and has bots work on them. It is for: ${purpose}`;

/** Makes a group a project, with a bot that coordinates it. */
export function makeProject(
  backend: Backend,
  { _id, server_id }: ChannelRow,
  { purpose, byId }: { purpose: string; byId: string },
): ProjectRow {
  const { tables } = backend;
  const bot: BotRow = {
    id: crypto.randomUUID(),
    name: COORDINATOR,
    room: server_id,
    channel_id: _id,
    by_id: byId,
    by: authorName(tables, byId),
    prompt: coordinatorRole(purpose),
    paused: false,
    teammate: true,
    worker: 'coordinator',
  };
  // Shares its id with the channel, while coordinator_id leads to the bot made above.
  const project: ProjectRow = {
    id: _id,
    by_id: byId,
    purpose,
    coordinator_id: bot.id,
    paused: false,
    tags: { version: 1, tags: [] },
    listening: [],
    numbered: 0,
  };
  // Both rows are stored before anything is told, so whoever reads on hearing of one finds the
  // other too.
  tables.bots.set(bot.id, bot);
  tables.projects.set(_id, project);
  tellBot(backend, bot);
  tellProject(backend, _id);
  return project;
}
