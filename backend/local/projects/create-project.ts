/*
 * Checks the person's rights first, then makes the channel, turns it into a project and fills in
 * its defaults and first turn. The order matters: a refusal leaves no half-made channel behind,
 * and `tellProject` comes last so that it speaks of a project whose settings are in place.
 */
import { makeProject } from '#backend/local/projects/make-project.ts';
import { tellProject } from '#backend/local/projects/tell-project.ts';
import { newChannel } from '#backend/local/servers/membership.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import {
  requirePermission,
  requirePlace,
  requireServer,
  requireVoice,
} from '#backend/local/shared/rights.ts';
import type { AnswerOf, InputOf } from '#backend/procedures/declare.ts';
import type { projects } from '#backend/procedures/projects.ts';
import { handOverText } from '#common/texts/hand-over.ts';

type Create = typeof projects.create;

/** Makes a channel that is a project from the start; its coordinator reads first where it comes from. */
export function createProject(
  { serverId, name, purpose, from, defaults }: InputOf<Create>,
  call: Call,
): AnswerOf<Create> {
  const { tables, me } = call;
  const server = requireServer(tables, me, serverId);
  requirePermission(server, me, 'can_create_projects');
  requireVoice(call, serverId);
  if (from) requirePlace(tables, me, from.channelId);
  const channel = newChannel(call, server, { name, type: 'text', bot_project: true });
  const { id } = makeProject(call, channel, { purpose, byId: me._id });
  if (defaults) {
    const { alwaysPr, ...models } = defaults;
    tables.projects.patch(id, { models, always_pr: alwaysPr });
  }
  // The hand-over is stored as a turn asked by the creator, whose access to the place was checked
  // above.
  if (from) tables.projects.patch(id, { turn: { asker_id: me._id, text: handOverText(from) } });
  tellProject(call, id);
  return { groupId: id };
}
