/** Which repositories a server reaches, and who decides that. */
import type { ConnectionRow } from '#backend/local/github/tables.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { memberOf, permissionsOf, requireServer } from '#backend/local/shared/rights.ts';
import type { ServerRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { GithubOrg } from '#backend/records/github.ts';

type Asking = Pick<Call, 'tables' | 'me' | 'now'>;

/** Whoever is sent out of the talk for a while decides nothing meanwhile. */
export function mayConnect(
  { me, now }: Omit<Asking, 'tables'>,
  server: ServerRow | undefined,
): boolean {
  // A timeout is the moment it ends: with 5000, somebody is refused at 4999 and allowed again from
  // 5000 on.
  const member = memberOf(server, me._id);
  return (
    !!server &&
    !!member &&
    (member.timeout ?? 0) <= now() &&
    permissionsOf(server, me._id).includes('can_manage_github')
  );
}

export function requireConnector(call: Call, serverId: string): ServerRow {
  const server = requireServer(call.tables, call.me, serverId);
  if (!mayConnect(call, server)) throw forbidden();
  return server;
}

/**
 * The right is asked before the connection is looked up, so somebody without it isn't told whether
 * there is one.
 */
export function requireConnection(call: Call, serverId: string): ConnectionRow {
  requireConnector(call, serverId);
  const connection = call.tables.githubConnections.get(serverId);
  if (!connection) throw notFound('connection');
  return connection;
}

/**
 * Capitals don't count. With the organization `Acme` and `acme/ferry` chosen, `ACME/Ferry` is
 * reached and `acme/boat` isn't. Without a choice both are, unless they are in `gone`, which goes
 * before any choice. The slash keeps `acme2/boat` out.
 */
export function reaches(connection: ConnectionRow | undefined, fullName: string): boolean {
  if (!connection) return false;
  const name = fullName.toLowerCase();
  const { organization, chosen, gone } = connection;
  const isOwn = name.startsWith(`${organization.toLowerCase()}/`);
  return isOwn && !gone.includes(name) && (chosen?.includes(name) ?? true);
}

/**
 * Whether somebody may let a server reach an organization: its code may be private to those who
 * connected it before.
 */
export function mayUse(call: Asking, organization: string): boolean {
  const { tables, me } = call;
  const key = organization.toLowerCase();
  const owner = tables.githubOwners.get(key);
  // An organization without an owner is free to take. It gets one in `connect`.
  if (!owner || owner.by_id === me._id) return true;
  // Besides the owner, whoever may connect on a server that already has this organization may take
  // it to another one. A timeout on that server counts here as well.
  return tables.githubConnections
    .filter((one) => one.organization.toLowerCase() === key)
    .some((one) => mayConnect(call, tables.servers.get(one.server_id)));
}

/**
 * It asks for no rights itself, so callers have to check mayConnect and mayUse first.
 */
export function connect(
  call: Call,
  serverId: string,
  { organization, chosen }: Pick<ConnectionRow, 'organization' | 'chosen'>,
) {
  const { tables, me, now } = call;
  const key = organization.toLowerCase();
  // The first to connect an organization becomes its owner, and later connections by others don't
  // change that.
  if (!tables.githubOwners.has(key)) tables.githubOwners.set(key, { by_id: me._id });
  // The whole row is replaced: connecting again gives a new generation and empties `gone`. A
  // missing `chosen` stands for all repositories, so it is left out and not stored as an empty
  // list, which would reach none.
  tables.githubConnections.set(serverId, {
    server_id: serverId,
    organization,
    ...(chosen && { chosen: chosen.map((name) => name.toLowerCase()) }),
    generation: crypto.randomUUID(),
    installation_id: now(),
    verified_at: now(),
    gone: [],
  });
  tellConnection(call, serverId);
}

/** Its projects hear of it, too, and show whether their repositories are still within reach. */
export const tellConnection = ({ hub }: Backend, serverId: string) =>
  hub.fire(`members:server:${serverId}`);

export function githubOrg(tables: Tables, serverId: string): GithubOrg | undefined {
  const held = tables.githubConnections.get(serverId);
  return (
    held && {
      organizationLogin: held.organization,
      repositorySelection: held.chosen ? 'selected' : 'all',
      permissions: { contents: 'write', pull_requests: 'write' },
      verifiedAt: held.verified_at,
    }
  );
}
