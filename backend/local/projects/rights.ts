/** Who may do what in a project. */
import type { ProjectRow } from '#backend/local/projects/tables.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import {
  permissionsOf,
  placeOf,
  requireVoice,
  seesChannel,
  serverOf,
} from '#backend/local/shared/rights.ts';
import type { ChannelRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** Whoever may ask bots there may act on the work. */
export function mayEdit(tables: Tables, personId: string, groupId: string): boolean {
  const server = serverOf(tables, groupId);
  const channel = tables.channels.get(groupId);
  return (
    !!server &&
    !!channel?.bot_project &&
    seesChannel(tables, channel, personId) &&
    permissionsOf(server, personId).includes('can_ask_bots')
  );
}

/** Pausing, restarting and archiving concern everybody: guests leave that to others. */
export const mayRunWork = (tables: Tables, personId: string, groupId: string): boolean =>
  mayEdit(tables, personId, groupId) && tables.accounts.get(personId)?.guest === false;

/** Its maker, and who looks after the server's channels. */
export function mayManage(tables: Tables, personId: string, groupId: string): boolean {
  const server = serverOf(tables, groupId);
  if (!server) return false;
  const can = permissionsOf(server, personId);
  return (
    tables.projects.get(groupId)?.by_id === personId ||
    can.includes('can_manage_channels') ||
    can.includes('can_manage_server')
  );
}

/** A group of bots that the person sees, whether or not it is a project yet. */
export function requireGroup({ tables, me }: Call, groupId: string): ChannelRow {
  const channel = tables.channels.get(groupId);
  if (!channel?.bot_project || !seesChannel(tables, channel, me._id)) throw notFound('project');
  return channel;
}

/** A project that the person may work on. */
export function requireProject(call: Call, groupId: string): ProjectRow {
  requireGroup(call, groupId);
  const project = call.tables.projects.get(groupId);
  if (!project) throw notFound('project');
  if (!mayEdit(call.tables, call.me._id, groupId)) {
    throw forbidden("You can't change things in this project.");
  }
  requireVoice(call, placeOf(call.tables, groupId)?.room ?? '');
  return project;
}

export function requireWorkRunner(call: Call, groupId: string): ProjectRow {
  const project = requireProject(call, groupId);
  if (!mayRunWork(call.tables, call.me._id, groupId)) throw forbidden();
  return project;
}
