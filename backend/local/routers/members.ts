/*
 * Changes who belongs to a server and what they may do there. A call first passes a guard:
 * requireBoth, requireAct or a plain permission check. Only then does it write to the server row
 * or the ban table, and tellAct puts the act both where newcomers are greeted and in the log. Role
 * changes accept bots as well, while timeouts and kicks demand a member row. Calls that find
 * nothing to change mostly end early, without a notice.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { authorName } from '#backend/local/people/people.ts';
import { changeServer } from '#backend/local/servers/change-server.ts';
import { dismissBotsOf } from '#backend/local/servers/dismiss-bots.ts';
import { notice, removeMember } from '#backend/local/servers/membership.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  permissionsOf,
  requirePermission,
  requireServer,
  standingOf,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Member, ServerRow } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { isBelow, mayChangeRole } from '#backend/permission-names/ranks.ts';
import type { Moderation } from '#backend/records/message.ts';
import type { BotRole } from '#backend/records/server.ts';

const MINUTE_MS = 60_000;

export const members: Router<'members'> = {
  setRole({ serverId, memberId, role, on }, call) {
    const { server, mine, theirs } = requireBoth(call, serverId, memberId);
    const can = permissionsOf(server, call.me._id);
    // Nobody changes their own role, not even an owner. The rest is up to mayChangeRole, which
    // gets both standings and the caller's permissions.
    if (memberId === call.me._id || !mayChangeRole(theirs, mine, can, role)) throw forbidden();
    // requireBoth has already found a standing for this id, so whoever has one without a member
    // row is taken for a bot.
    const isBot = !memberOf(server, memberId);
    if (role === 'billing_admin' && (isBot || server.kind !== 'business')) throw forbidden();

    // Being an admin is kept in the field role, the other roles in a list. Joined here, both can
    // be compared with the wanted state at once.
    const held = theirs.role === 'admin' ? ['admin', ...theirs.roles] : theirs.roles;
    // Asking for what is already so ends here, without a second notice or log entry.
    if (held.includes(role) === on) return;
    if (isBot) changeBotRole(call, server, memberId, role as BotRole, on);
    else if (role === 'admin') {
      changeMember(call, serverId, memberId, { role: on ? 'admin' : 'member' });
    } else {
      const others = theirs.roles.filter((each) => each !== role);
      changeMember(call, serverId, memberId, { roles: on ? [...others, role] : others });
    }
    tellRights(call, server);
    tellAct(
      call,
      serverId,
      memberId,
      role === 'admin' ? { action: on ? 'admin' : 'unadmin' } : { action: 'role', role, on },
    );
  },

  timeout({ serverId, memberId, minutes, atLeast = false }, call) {
    const theirs = requireAct(call, serverId, memberId, 'can_timeout');
    const isTimedOut = (theirs.timeout ?? 0) > call.now();
    if (!minutes && !isTimedOut) return;
    // Kept as the moment it ends, in milliseconds: 10 minutes at 1,000,000 give 1,600,000. No
    // minutes, or zero, lift the timeout.
    const timeout = minutes ? call.now() + minutes * MINUTE_MS : null;
    // With atLeast a timeout is not shortened: if one runs for 10 more minutes, asking for 5 keeps
    // it. One that has run out ends before now and so is not in the way of a new one.
    if (atLeast && (theirs.timeout ?? 0) >= (timeout ?? 0)) return;
    changeMember(call, serverId, memberId, { timeout });
    tellAct(
      call,
      serverId,
      memberId,
      minutes ? { action: 'timeout', minutes } : { action: 'untimeout' },
    );
  },

  remove({ serverId, memberId }, call) {
    // Leaving needs no permission, but an owner cannot go while the server is theirs. The notice
    // and the dismissal of bots belong to being kicked.
    if (memberId === call.me._id) {
      const server = requireServer(call.tables, call.me, serverId);
      if (server.owner_id === memberId) throw forbidden('Hand the server on or delete it first.');
    } else {
      requireAct(call, serverId, memberId, 'can_kick');
      tellAct(call, serverId, memberId, { action: 'kicked' });
      dismissBotsOf(call, memberId, serverId);
    }
    removeMember(call, serverId, memberId);
  },

  ban({ serverId, memberId, reason }, call) {
    const { tables } = call;
    const isBanned = tables.bans.has(`${serverId}/${memberId}`);
    // Whoever was reported may have left in time.
    if (isBanned || hasLeft(call, serverId, memberId)) {
      // Whoever has left has no member row to compare ranks with, so the permission alone decides.
      // requireAct would answer that there is no such member.
      requirePermission(requireServer(tables, call.me, serverId), call.me, 'can_ban');
      // Somebody else was faster, or the first answer was lost.
      if (isBanned) return;
    } else {
      requireAct(call, serverId, memberId, 'can_ban');
    }
    // The name is stored along with the ban, so that the list of bans needs no account to show it.
    // An empty reason is stored as none.
    tables.bans.set(`${serverId}/${memberId}`, {
      server_id: serverId,
      person_id: memberId,
      name: authorName(tables, memberId),
      reason: reason || undefined,
    });
    tellAct(call, serverId, memberId, { action: 'banned' });
    removeMember(call, serverId, memberId);
    dismissBotsOf(call, memberId, serverId);
  },

  unban({ serverId, memberId }, call) {
    const { me, tables, hub } = call;
    requirePermission(requireServer(tables, me, serverId), me, 'can_ban');
    if (!tables.bans.delete(`${serverId}/${memberId}`)) return;
    hub.fire(`members:server:${serverId}`);
    tellAct(call, serverId, memberId, { action: 'unbanned' });
  },

  bans({ serverId }, { me, tables }) {
    requirePermission(requireServer(tables, me, serverId), me, 'can_ban');
    return tables.bans
      .filter((ban) => ban.server_id === serverId)
      .map(({ person_id, name, reason }) => ({ id: person_id, name, reason }));
  },
};

/** Somebody who isn't there any more, and whom a report is about. */
const hasLeft = ({ tables }: Call, serverId: string, personId: string) =>
  tables.accounts.has(personId) &&
  !memberOf(tables.servers.get(serverId), personId) &&
  !!tables.reports.find(
    ({ server_id, target_id }) => server_id === serverId && target_id === personId,
  );

/**
 * Looks up both sides and leaves permissions to the caller. The other side comes from standingOf,
 * so it can be a bot.
 */
function requireBoth({ me, tables }: Call, serverId: string, memberId: string) {
  const server = requireServer(tables, me, serverId);
  const mine = memberOf(server, me._id);
  const theirs = standingOf(tables, server, memberId);
  if (!mine || !theirs) throw notFound('member');
  return { server, mine, theirs };
}

/** Somebody whom the person may act on like this. */
function requireAct(call: Call, serverId: string, memberId: string, permission: PermissionName) {
  const { server, mine } = requireBoth(call, serverId, memberId);
  // Looked up again as a member, because the standing from requireBoth would let a bot through.
  const theirs = memberOf(server, memberId);
  if (!theirs) throw notFound('member');
  requirePermission(server, call.me, permission);
  if (memberId === call.me._id || !isBelow(theirs, mine)) throw forbidden();
  return theirs;
}

function changeBotRole(call: Call, server: ServerRow, botId: string, role: BotRole, on: boolean) {
  // A bot's roles are kept in the server row, by its id. Taking away the last one leaves an empty
  // list, which reads the same here as no entry.
  const { [botId]: held = [], ...others } = server.bot_roles ?? {};
  const rest = held.filter((each) => each !== role);
  changeServer(call, server._id, {
    bot_roles: { ...others, [botId]: on ? [...rest, role] : rest },
  });
}

function changeMember(
  { tables, hub }: Call,
  serverId: string,
  memberId: string,
  fields: Partial<Member>,
) {
  const members = tables.servers.get(serverId)?.members ?? [];
  tables.servers.patch(serverId, {
    members: members.map((one) => (one.person_id === memberId ? { ...one, ...fields } : one)),
  });
  // Roles also decide which channels somebody sees.
  hub.fire(`members:server:${serverId}`, `members:user:${memberId}`, `reads:user:${memberId}`);
}

/** Tells it where newcomers are greeted, and in the log. */
function tellAct(call: Call, serverId: string, memberId: string, act: Omit<Moderation, 'target'>) {
  const target = authorName(call.tables, memberId);
  const mod = { target, ...act };
  notice(call, serverId, { author_id: call.me._id, kind: 'moderated', data: mod });
  const kind = ['admin', 'unadmin', 'role'].includes(act.action) ? 'role' : 'moderation';
  logAct(call, serverId, { kind, targetId: memberId, targetName: target, mod });
}
