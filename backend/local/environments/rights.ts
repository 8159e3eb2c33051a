/** Who may use an environment, and who may change which part of it. */
import { mayChangeBot } from '#backend/local/bots/bot-rights.ts';
import type { EnvironmentRow } from '#backend/local/environments/tables.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot } from '#backend/local/shared/bots.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { isInRoom, isPermitted, permissionsOf, sees } from '#backend/local/shared/rights.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';

type Asking = Pick<Call, 'tables' | 'me'>;
export type EnvironmentPart = keyof typeof PERMISSIONS;

const PERMISSIONS = {
  environment: 'can_manage_environments',
  secrets: 'can_manage_secrets',
  connectors: 'can_manage_connectors',
} as const satisfies Record<string, PermissionName>;

export function holdsIn({ tables, me }: Asking, serverId: string, part: EnvironmentPart): boolean {
  const server = tables.servers.get(serverId);
  return !!server && permissionsOf(server, me._id).includes(PERMISSIONS[part]);
}

/** A person's own is nobody else's to change, wherever it is used. */
export const mayChange = (
  asking: Asking,
  { server_id, by_id }: EnvironmentRow,
  part: EnvironmentPart,
): boolean => (server_id ? holdsIn(asking, server_id, part) : by_id === asking.me._id);

/** The project whose own setup it is: nothing else runs with it, and nobody else reads it. */
export const projectOf = ({ home }: EnvironmentRow): string | undefined =>
  home?.startsWith('project:') ? home : undefined;

/** Whoever attaches it lends out what it is signed in to. */
export function mayUse(asking: Asking, row: EnvironmentRow): boolean {
  const project = projectOf(row);
  if (project !== undefined && !meets(asking, project)) return false;
  return mayChange(asking, row, 'environment') || mayChange(asking, row, 'connectors');
}

/** Whoever meets what runs with it sees what it is connected to. */
export function knownEnvironment(asking: Asking, id: string): EnvironmentRow | undefined {
  const { tables } = asking;
  const row = tables.environments.get(id);
  const isMet = () =>
    [...tables.attached].some(
      ([target, { environment_id }]) => environment_id === id && meets(asking, target),
    );
  return row?.name && (mayUse(asking, row) || isMet()) ? row : undefined;
}

export function requireEnvironment(asking: Asking, id: string): EnvironmentRow {
  const row = knownEnvironment(asking, id);
  if (!row) throw notFound('environment');
  return row;
}

export function requireChangeable(asking: Asking, id: string, part: EnvironmentPart) {
  const row = requireEnvironment(asking, id);
  if (!mayChange(asking, row, part)) throw forbidden();
  return row;
}

export const readTarget = (target: string) => {
  const at = target.indexOf(':');
  return { kind: target.slice(0, at), id: target.slice(at + 1) };
};

export function meets({ tables, me }: Asking, target: string): boolean {
  const { kind, id } = readTarget(target);
  if (kind === 'project') return sees(tables, me._id, id);
  if (kind === 'server') return isInRoom(tables, me._id, id);
  const bot = tables.bots.get(id);
  return !!bot?.room && knowsBot(tables, me._id, bot);
}

export function requireMet(asking: Asking, target: string) {
  if (!meets(asking, target)) throw notFound('environment');
}

/** Answers with the server that it belongs to; empty for a bot that is in none. */
export function requireOwnTarget(asking: Asking, target: string): string {
  requireMet(asking, target);
  const { tables, me } = asking;
  const { kind, id } = readTarget(target);
  if (kind === 'server') {
    if (!holdsIn(asking, id, 'connectors') && !holdsIn(asking, id, 'environment'))
      throw forbidden();
    return id;
  }
  if (kind === 'project') {
    if (!mayEdit(tables, me._id, id) || !isPermitted(tables, me, id, PERMISSIONS.environment)) {
      throw forbidden();
    }
    return tables.channels.get(id)?.server_id ?? '';
  }
  const bot = tables.bots.get(id);
  if (!bot || !mayChangeBot(asking, bot)) throw forbidden();
  return tables.servers.has(bot.room) ? bot.room : '';
}
