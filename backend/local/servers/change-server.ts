import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { requirePermission, requireServer, requireVoice } from '#backend/local/shared/rights.ts';
import type { ServerRow } from '#backend/local/storage/rows.ts';

/** Replaces some fields of a server, and tells everybody in it. */
export function changeServer({ tables, hub }: Call, serverId: string, fields: Partial<ServerRow>) {
  const { members } = tables.servers.patch(serverId, fields);
  hub.fire(`members:server:${serverId}`);
  for (const { person_id } of members) {
    // Lists of channels, of bots and of what is unread tell the server's name.
    hub.fire(`servers:${person_id}`, `members:user:${person_id}`, `reads:user:${person_id}`);
    hub.fire(`bots:user:${person_id}`);
  }
}

export function requireOwned({ me, tables }: Call, serverId: string): ServerRow {
  const server = requireServer(tables, me, serverId);
  if (server.owner_id !== me._id) throw forbidden();
  return server;
}

/** A server whose name and texts the person may write. */
export function requireWrittenServer(call: Call, serverId: string): ServerRow {
  requireVoice(call, serverId);
  return requireManaged(call, serverId);
}

/** A server whose settings the person may change. */
export function requireManaged({ me, tables }: Call, serverId: string): ServerRow {
  const server = requireServer(tables, me, serverId);
  requirePermission(server, me, 'can_manage_server');
  return server;
}
