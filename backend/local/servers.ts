/*
 * Answers the calls about servers as a whole: listing them, opening one, making one and joining a
 * public one. Reading starts from the servers that the caller belongs to and passes channels
 * through seesChannel, so private ones are left out for whoever may not see them. Rows are turned
 * into records before they are returned, while making and joining are handed on to the membership
 * helpers.
 */
import type { Call } from '#backend/local/shared/backend.ts';
import { channelRecord, channelsOf } from '#backend/local/shared/channels.ts';
import { joinServer, newChannel, newServer } from '#backend/local/shared/membership.ts';
import { personRecord } from '#backend/local/shared/people.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf, permissionsOf, seesChannel, serversOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Member, ServerRow } from '#backend/local/storage/rows.ts';
import type { MemberRecord, ServerRecord } from '#backend/records/server.ts';

export const servers: Router<'servers'> = {
  list: (_, { me, tables }) => serversOf(tables, me._id).map(serverRecord),

  get({ serverId }, call) {
    const { me, tables } = call;
    const server = tables.servers.get(serverId);
    // A server that doesn't exist and one the caller isn't in give the same null, so the answer
    // doesn't tell them apart.
    if (!server || !memberOf(server, me._id)) return null;
    // `can` adds can_set_visibility for the owner on top of what permissionsOf gives.
    return {
      server: serverRecord(server),
      channels: channelsOf(tables, serverId)
        .filter((channel) => seesChannel(tables, channel, me._id))
        .map(channelRecord),
      members: server.members.flatMap((member) => memberRecord(call, member)),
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

  create({ name }, call) {
    // The server comes first, since both channels are made in it.
    const server = newServer(call, { name, ownerId: call.me._id });
    newChannel(call, server, { name: 'general', type: 'text' });
    newChannel(call, server, { name: 'Lounge', type: 'voice' });
    return { serverId: server._id };
  },

  join({ serverId, acceptRules }, call) {
    const { me, tables } = call;
    const server = tables.servers.get(serverId);
    // An id alone opens only public servers. Any other is reported as not found, just like one
    // that doesn't exist.
    if (server?.visibility !== 'public') throw notFound('server');
    if (me.guest) throw new Refusal(403, 'NEEDS_CLAIM', 'Create an account to join it.');
    joinServer(call, server, acceptRules);
    return { serverId };
  },
};

/**
 * The fields named here are held back from clients. A field added to ServerRow is sent along
 * unless it is named here, too.
 */
function serverRecord({
  members,
  grants,
  rules,
  for_everybody,
  ...record
}: ServerRow): ServerRecord {
  return record;
}

/**
 * Gives a list of one or none, so that flatMap drops members whose account is gone.
 */
function memberRecord(call: Call, member: Member): MemberRecord[] {
  const account = call.tables.accounts.get(member.person_id);
  if (!account) return [];
  const { role, roles, timeout, joined } = member;
  return [
    {
      ...personRecord(call, account),
      role,
      roles,
      timeout,
      joined,
      isGuest: account.guest,
      seat: false,
      seatAsked: null,
      seatAnswer: null,
    },
  ];
}
