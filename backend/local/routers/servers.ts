/*
 * Serves what people see of servers and what they do with them: reading, finding, creating,
 * joining, changing and handing over. Reads build records from the stored rows, so a row itself
 * never goes out. Changes follow one order: a check that also fetches the row, then `changeServer`
 * or a more specific helper, then what follows from it, such as dropping a picture, telling new
 * rights or logging. Ownership takes two calls, an offer stored on the server and the other
 * member's answer.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { seatsEnd } from '#backend/local/billing/periods.ts';
import { githubOrg } from '#backend/local/github/connection.ts';
import { createAcquaintance } from '#backend/local/people/acquaintance.ts';
import { authorName } from '#backend/local/people/people.ts';
import { openPicture } from '#backend/local/people/pictures.ts';
import {
  changeServer,
  requireOwned,
  requireWrittenServer,
} from '#backend/local/servers/change-server.ts';
import { channelRecord, channelsOf } from '#backend/local/servers/channels.ts';
import { countSeats } from '#backend/local/servers/count-seats.ts';
import { joinServer } from '#backend/local/servers/join-server.ts';
import { newChannel, newServer } from '#backend/local/servers/membership.ts';
import { removeServer } from '#backend/local/servers/removal.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  permissionsOf,
  requireServer,
  seesChannel,
  serversOf,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { dropPictures } from '#backend/local/shared/uploads.ts';
import type { Account, Member, ServerRow } from '#backend/local/storage/rows.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { MemberRecord, PublicServer, ServerRecord } from '#backend/records/server.ts';
import { plainLetters } from '#common/search/plain-letters.ts';

/**
 * Seven days, or 604,800,000 ms.
 */
const OFFER_MS = 7 * 24 * 3_600_000;

export const servers: Router<'servers'> = {
  list: (_, { me, tables }) => serversOf(tables, me._id).map(serverRecord),

  get({ serverId }, call) {
    const { me, tables } = call;
    const server = tables.servers.get(serverId);
    // A server that doesn't exist and one that the person isn't in give the same answer.
    if (!server || !memberOf(server, me._id)) return null;
    const { look } = createAcquaintance(call);
    const can = permissionsOf(server, me._id);
    // Without the permission this is false, and spreading false adds no field, so the record
    // doesn't mention the organization at all.
    const github_org = can.includes('can_manage_github') && githubOrg(tables, serverId);
    return {
      server: { ...serverRecord(server), ...(github_org && { github_org }) },
      channels: channelsOf(tables, serverId)
        .filter((channel) => seesChannel(tables, channel, me._id))
        .map(channelRecord),
      members: server.members.flatMap((member) => {
        // A member whose account is gone is skipped, so this list can be shorter than
        // `server.members`.
        const account = tables.accounts.get(member.person_id);
        return account ? memberRecord(look(account), account, member) : [];
      }),
      can: [
        ...can,
        // A business server stays private.
        ...(server.owner_id === me._id && server.kind !== 'business'
          ? (['can_set_visibility'] as const)
          : []),
      ],
      description: server.description ?? '',
      rules: server.rules,
      listing: server.listed ? 'listed' : server.listing_ask ? 'asked' : null,
      joins_paused_until: server.joins_paused_until ?? null,
      seats:
        server.kind === 'business'
          ? { ...countSeats(server), ...seatsEnd(tables, serverId) }
          : null,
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
    // A private server looks just like a missing one.
    return server?.visibility === 'public' ? publicServer(call, server) : null;
  },

  directory({ search }, call) {
    // Search and text are folded by the same function, so that case doesn't matter: `SLUICE` finds
    // a name written `Sluice`.
    const sought = plainLetters(search.trim());
    return call.tables.servers
      .filter(({ visibility, listed }) => visibility === 'public' && listed)
      .map((server) => publicServer(call, server))
      .filter(({ name, description }) => plainLetters(`${name}\n${description}`).includes(sought));
  },

  create({ name }, call) {
    const server = newServer(call, { name, ownerId: call.me._id });
    // Each server starts with a channel to write in and one to talk in. They need the server's
    // row, so it is made first.
    newChannel(call, server, { name: 'general', type: 'text' });
    newChannel(call, server, { name: 'Lounge', type: 'voice' });
    return { serverId: server._id };
  },

  join({ serverId, acceptRules }, call) {
    const server = call.tables.servers.get(serverId);
    // This way in is for public servers only; others are joined by invite. What a public one
    // demands, such as accepted rules, is checked in `joinServer`.
    if (server?.visibility !== 'public') throw notFound('server');
    joinServer(call, server, acceptRules);
    return { serverId };
  },

  rename({ serverId, name }, call) {
    requireWrittenServer(call, serverId);
    changeServer(call, serverId, { name });
  },

  setImage({ serverId, which, key }, call) {
    const server = requireWrittenServer(call, serverId);
    // A null key takes the picture away. The one dropped afterwards is read from the row fetched
    // before the change, so `changeServer` must leave that object as it was, or the new picture
    // would go.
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
    // Offering it to oneself would change nothing, and a guest has no lasting account to own it
    // with.
    if (memberId === call.me._id || account.guest) {
      throw new Refusal(400, 'NOT_THEM', 'Pick another member who has an account.');
    }
    // A server holds one offer at a time, so a new one replaces the last and starts the seven days
    // afresh.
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
    const server = requireServer(tables, me, serverId);
    const { transfer, owner_id, members } = server;
    // With no offer at all the first comparison already fails, which keeps the second from reading
    // null. An offer ends at the very millisecond of `expiresAt`, and a no that comes too late is
    // refused like a yes.
    if (transfer?.to !== me._id || transfer.expiresAt <= now()) {
      throw new Refusal(404, 'NOT_FOUND', "This server isn't offered to you any more.");
    }
    if (!accept) {
      changeServer(call, serverId, { transfer: null });
      return;
    }
    // Only these two members change; for the others the lookup gives undefined, and spreading that
    // leaves them as they are.
    const changes = new Map<string, Partial<Member>>([
      [owner_id, { role: 'admin' }],
      // Nobody could let an owner talk again.
      [me._id, { role: 'owner', timeout: null }],
    ]);
    // Owner and roles go in one change, so that no reader finds a server whose `owner_id` and
    // `owner` role disagree.
    changeServer(call, serverId, {
      transfer: null,
      owner_id: me._id,
      members: members.map((member) => ({ ...member, ...changes.get(member.person_id) })),
    });
    tellRights(call, server);
    // `owner_id` was taken out before the change, so the log names the former owner as the one who
    // acted.
    logAct(call, serverId, {
      kind: 'ownership',
      byId: owner_id,
      targetId: me._id,
      targetName: authorName(tables, me._id),
    });
  },
};

/**
 * Fields are picked by hand: a new one on the row, like `grants` or `members`, stays inside until
 * it is named here.
 */
const serverRecord = (row: ServerRow): ServerRecord => ({
  _id: row._id,
  name: row.name,
  owner_id: row.owner_id,
  kind: row.kind,
  kind_ends_at: row.kind_ends_at,
  visibility: row.visibility,
  transfer: row.transfer,
  icon: row.icon,
  banner: row.banner,
  mark: row.mark,
  closed: row.closed,
});

function publicServer(
  { tables, presence }: Call,
  { _id, name, icon, description = '', rules, members }: ServerRow,
): PublicServer {
  // Strangers get numbers and no names. A member without an account still counts in `members`, but
  // not as online.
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
  // Older rows may lack the seat fields; they go out as false or null, never as undefined.
  const { role, roles, timeout, joined, seat = false, seat_asked, seat_answer } = member;
  return {
    ...look,
    role,
    roles,
    timeout,
    joined,
    isGuest: guest,
    seat,
    seatAsked: seat_asked ?? null,
    seatAnswer: seat_answer ?? null,
  };
}
