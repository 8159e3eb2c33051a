import { authorName } from '#backend/local/people/people.ts';
import { dismissBotsOf } from '#backend/local/servers/dismiss-bots.ts';
import { notice, removeMember } from '#backend/local/servers/membership.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import {
  memberOf,
  permissionsOf,
  requirePermission,
  requireServer,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Member } from '#backend/local/storage/rows.ts';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { isBelow, mayChangeRole } from '#backend/permission-names/ranks.ts';
import type { Moderation } from '#backend/records/message.ts';

const MINUTE_MS = 60_000;

export const members: Router<'members'> = {
  setRole({ serverId, memberId, role, on }, call) {
    const { server, mine, theirs } = requireBoth(call, serverId, memberId);
    const can = permissionsOf(server, call.me._id);
    if (memberId === call.me._id || !mayChangeRole(theirs, mine, can, role)) throw forbidden();
    if (role === 'admin') {
      if ((theirs.role === 'admin') === on) return;
      changeMember(call, serverId, memberId, { role: on ? 'admin' : 'member' });
      tellAct(call, serverId, memberId, { action: on ? 'admin' : 'unadmin' });
      return;
    }
    if (theirs.roles.includes(role) === on) return;
    const others = theirs.roles.filter((held) => held !== role);
    changeMember(call, serverId, memberId, { roles: on ? [...others, role] : others });
    tellAct(call, serverId, memberId, { action: 'role', role, on });
  },

  timeout({ serverId, memberId, minutes }, call) {
    const { theirs } = requireAct(call, serverId, memberId, 'can_timeout');
    const isTimedOut = (theirs.timeout ?? 0) > call.now();
    if (!minutes && !isTimedOut) return;
    const timeout = minutes ? call.now() + minutes * MINUTE_MS : null;
    changeMember(call, serverId, memberId, { timeout });
    tellAct(
      call,
      serverId,
      memberId,
      minutes ? { action: 'timeout', minutes } : { action: 'untimeout' },
    );
  },

  remove({ serverId, memberId }, call) {
    if (memberId === call.me._id) {
      const server = requireServer(call.tables, call.me, serverId);
      if (server.owner_id === memberId) throw forbidden('Hand the server on or delete it first.');
    } else {
      requireAct(call, serverId, memberId, 'can_kick');
      tellAct(call, serverId, memberId, { action: 'kicked' });
    }
    removeMember(call, serverId, memberId);
  },

  ban({ serverId, memberId, reason }, call) {
    requireAct(call, serverId, memberId, 'can_ban');
    const { tables } = call;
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

function requireBoth({ me, tables }: Call, serverId: string, memberId: string) {
  const server = requireServer(tables, me, serverId);
  const mine = memberOf(server, me._id);
  const theirs = memberOf(server, memberId);
  if (!mine || !theirs) throw notFound('member');
  return { server, mine, theirs };
}

/** Somebody whom the person may act on like this. */
function requireAct(call: Call, serverId: string, memberId: string, permission: PermissionName) {
  const both = requireBoth(call, serverId, memberId);
  requirePermission(both.server, call.me, permission);
  if (memberId === call.me._id || !isBelow(both.theirs, both.mine)) throw forbidden();
  return both;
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

function tellAct(call: Call, serverId: string, memberId: string, act: Omit<Moderation, 'target'>) {
  const target = authorName(call.tables, memberId);
  notice(call, serverId, {
    author_id: call.me._id,
    kind: 'moderated',
    data: { target, ...act },
  });
}
