import { createAcquaintance } from '#backend/local/people/acquaintance.ts';
import { openPicture } from '#backend/local/people/pictures.ts';
import { channelRecord, channelsOf } from '#backend/local/servers/channels.ts';
import { joinServer, newChannel, newServer } from '#backend/local/servers/membership.ts';
import { removeServer } from '#backend/local/servers/removal.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  permissionsOf,
  requirePermission,
  requireServer,
  seesChannel,
  serversOf,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { dropPictures } from '#backend/local/shared/uploads.ts';
import type { Account, Member, ServerRow } from '#backend/local/storage/rows.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { MemberRecord, PublicServer, ServerRecord } from '#backend/records/server.ts';

const OFFER_MS = 7 * 24 * 3_600_000;

export const servers: Router<'servers'> = {
  list: (_, { me, tables }) => serversOf(tables, me._id).map(serverRecord),

  get({ serverId }, call) {
    const { me, tables } = call;
    const server = tables.servers.get(serverId);
    if (!server || !memberOf(server, me._id)) return null;
    const { look } = createAcquaintance(call);
    return {
      server: serverRecord(server),
      channels: channelsOf(tables, serverId)
        .filter((channel) => seesChannel(tables, channel, me._id))
        .map(channelRecord),
      members: server.members.flatMap((member) => {
        const account = tables.accounts.get(member.person_id);
        return account ? memberRecord(look(account), account, member) : [];
      }),
      can: [
        ...permissionsOf(server, me._id),
        ...(server.owner_id === me._id ? (['can_set_visibility'] as const) : []),
      ],
    };
  },

  channels: (_, { me, tables }) =>
    serversOf(tables, me._id).flatMap((server) =>
      channelsOf(tables, server._id)
        .filter((channel) => seesChannel(tables, channel, me._id))
        .map((channel) => ({ ...channelRecord(channel), server_name: server.name })),
    ),

  about({ serverId }, call) {
    const server = call.tables.servers.get(serverId);
    return server?.visibility === 'public' ? publicServer(call, server) : null;
  },

  directory({ search }, call) {
    const sought = search.trim().toLowerCase();
    return call.tables.servers
      .filter(({ visibility, listed }) => visibility === 'public' && listed)
      .map((server) => publicServer(call, server))
      .filter(({ name, description }) => `${name}\n${description}`.toLowerCase().includes(sought));
  },

  create({ name }, call) {
    const server = newServer(call, { name, ownerId: call.me._id });
    newChannel(call, server, { name: 'general', type: 'text' });
    newChannel(call, server, { name: 'Lounge', type: 'voice' });
    return { serverId: server._id };
  },

  join({ serverId, acceptRules }, call) {
    const server = call.tables.servers.get(serverId);
    if (server?.visibility !== 'public') throw notFound('server');
    joinServer(call, server, acceptRules);
    return { serverId };
  },

  rename({ serverId, name }, call) {
    requirePermission(requireServer(call.tables, call.me, serverId), call.me, 'can_manage_server');
    changeServer(call, serverId, { name });
  },

  setImage({ serverId, which, key }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    requirePermission(server, call.me, 'can_manage_server');
    changeServer(call, serverId, { [which]: key === null ? null : openPicture(call, key) });
    dropPictures(call, [server[which]]);
  },

  remove({ serverId }, call) {
    requireOwned(call, serverId);
    removeServer(call, serverId);
  },

  offerOwnership({ serverId, memberId }, call) {
    const server = requireOwned(call, serverId);
    const account = call.tables.accounts.get(memberId);
    if (!account || !memberOf(server, memberId)) throw notFound('member');
    if (memberId === call.me._id || account.guest) {
      throw new Refusal(400, 'NOT_THEM', 'Pick another member who has an account.');
    }
    changeServer(call, serverId, {
      transfer: { to: memberId, expiresAt: call.now() + OFFER_MS },
    });
  },

  withdrawOwnership({ serverId }, call) {
    requireOwned(call, serverId);
    changeServer(call, serverId, { transfer: null });
  },

  answerOwnership({ serverId, accept }, call) {
    const { me, tables, now } = call;
    const { transfer, owner_id, members } = requireServer(tables, me, serverId);
    if (transfer?.to !== me._id || transfer.expiresAt <= now()) {
      throw new Refusal(404, 'NOT_FOUND', "This server isn't offered to you any more.");
    }
    if (!accept) {
      changeServer(call, serverId, { transfer: null });
      return;
    }
    const changes = new Map<string, Partial<Member>>([
      [owner_id, { role: 'admin' }],
      // Nobody could let an owner talk again.
      [me._id, { role: 'owner', timeout: null }],
    ]);
    changeServer(call, serverId, {
      transfer: null,
      owner_id: me._id,
      members: members.map((member) => ({ ...member, ...changes.get(member.person_id) })),
    });
  },
};

function changeServer({ tables, hub }: Call, serverId: string, fields: Partial<ServerRow>) {
  const { members } = tables.servers.patch(serverId, fields);
  hub.fire(`members:server:${serverId}`);
  for (const { person_id } of members) {
    // Lists of channels and of what is unread tell the server's name.
    hub.fire(`servers:${person_id}`, `members:user:${person_id}`, `reads:user:${person_id}`);
  }
}

function requireOwned({ me, tables }: Call, serverId: string): ServerRow {
  const server = requireServer(tables, me, serverId);
  if (server.owner_id !== me._id) throw forbidden();
  return server;
}

function serverRecord({
  members,
  grants,
  rules,
  description,
  listed,
  for_everybody,
  ...record
}: ServerRow): ServerRecord {
  return record;
}

function publicServer(
  { tables, presence }: Call,
  { _id, name, icon, description = '', rules, members }: ServerRow,
): PublicServer {
  const online = members.filter(({ person_id }) => {
    const account = tables.accounts.get(person_id);
    return account && presence.isOnline(account);
  });
  return {
    id: _id,
    name,
    icon,
    description,
    rules,
    members: members.length,
    online: online.length,
  };
}

function memberRecord(look: PersonRecord, { guest }: Account, member: Member): MemberRecord {
  const { role, roles, timeout, joined } = member;
  return {
    ...look,
    role,
    roles,
    timeout,
    joined,
    isGuest: guest,
    seat: false,
    seatAsked: null,
    seatAnswer: null,
  };
}
