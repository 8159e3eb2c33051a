/*
 * Lets people into a server by a code, and lets managers look over and withdraw the codes or pause
 * joining. openInvite decides whether a code still works, for preview, join and the list alike. A
 * join puts the person in with joinServer and then counts the use on the invite's row. Changes to
 * invites fire the server's topic on the hub; revoking and pausing are also logged.
 */
import { randomBytes } from 'node:crypto';
import { logAct } from '#backend/local/audit/log-act.ts';
import { authorName } from '#backend/local/people/people.ts';
import { changeServer } from '#backend/local/servers/change-server.ts';
import { joinServer } from '#backend/local/servers/join-server.ts';
import { openInvite } from '#backend/local/servers/open-invite.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf, requirePermission, requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { ServerRow } from '#backend/local/storage/rows.ts';

const HOUR_MS = 3_600_000;
const USUAL_HOURS = 168;
/**
 * A hundred years of 365 days, in hours: a pause without an end is stored as one that ends very
 * late.
 */
const FOREVER_HOURS = 100 * 8_760;

export const invites: Router<'invites'> = {
  create({ serverId, hours = USUAL_HOURS, maxUses = null }, call) {
    const { me, tables, hub, now } = call;
    const server = requireServer(tables, me, serverId);
    requirePermission(server, me, 'can_invite');
    // The client takes letters and digits alone for a code.
    const code = randomBytes(8).toString('hex');
    // Left out, hours is 168, a week; null makes an invite without an end.
    const ends_at = hours === null ? null : now() + hours * HOUR_MS;
    tables.invites.set(code, {
      code,
      server_id: serverId,
      by_id: me._id,
      ends_at,
      uses_left: maxUses,
    });
    hub.fire(`invites:server:${serverId}`);
    return code;
  },

  preview({ code }, call) {
    const found = openInvite(call, code);
    if (!found) return null;
    const { invite, server } = found;
    return {
      serverId: server._id,
      name: server.name,
      inviter: authorName(call.tables, invite.by_id),
      members: server.members.length,
      icon: server.icon,
    };
  },

  join({ code, acceptRules }, call) {
    const { me, tables, hub } = call;
    // Whose first try lost its answer is in already, whatever became of the link.
    const joined = tables.servers.get(tables.invites.get(code)?.server_id ?? '');
    // Comes before openInvite and costs no use, so a repeat succeeds even if the first join took
    // the last one.
    if (joined && memberOf(joined, me._id)) return { serverId: joined._id };
    const found = openInvite(call, code);
    if (!found) throw new Refusal(404, 'NOT_FOUND', "This invite doesn't work any more.");
    const { invite, server } = found;
    // Must come before the count: if it throws, no use is spent.
    joinServer(call, server, acceptRules);
    const { uses = 0, uses_left } = invite;
    tables.invites.patch(code, {
      uses: uses + 1,
      uses_left: uses_left === null ? null : uses_left - 1,
    });
    hub.fire(`invites:server:${server._id}`);
    return { serverId: server._id };
  },

  list({ serverId }, call) {
    requireInviteManager(call, serverId);
    // maxUses is put together again from both counters: 5 allowed and 2 used are stored as 3 left
    // and 2 used, which gives 5.
    return openInvitesOf(call, serverId).map(({ code, by_id, ends_at, uses_left, uses = 0 }) => ({
      code,
      by: authorName(call.tables, by_id),
      expiresAt: ends_at,
      maxUses: uses_left === null ? null : uses + uses_left,
      uses,
    }));
  },

  revoke({ serverId, code }, call) {
    requireInviteManager(call, serverId);
    const open = openInvitesOf(call, serverId);
    // A code that no longer works isn't in open, so it is neither deleted nor logged.
    const revoked = code === undefined ? open : open.filter((invite) => invite.code === code);
    // The first try may have done it already.
    if (!revoked.length) return;
    for (const invite of revoked) call.tables.invites.delete(invite.code);
    call.hub.fire(`invites:server:${serverId}`);
    logAct(call, serverId, {
      kind: 'invite',
      detail: code === undefined ? { revoked: 'all', count: revoked.length } : { revoked: code },
    });
  },

  pauseJoins({ serverId, hours }, call) {
    const { joins_paused_until = 0 } = requireInviteManager(call, serverId);
    if (hours === 0 && joins_paused_until <= call.now()) return;
    // Two hours give now + 7,200,000, and null takes the hundred years; 0 stores 0, which lies in
    // the past and so lifts the pause.
    changeServer(call, serverId, {
      joins_paused_until: hours === 0 ? 0 : call.now() + (hours ?? FOREVER_HOURS) * HOUR_MS,
    });
    // The log names hours only when a number was given; an endless pause has just paused: true.
    logAct(call, serverId, {
      kind: 'joins',
      detail: hours === 0 ? { paused: false } : { paused: true, ...(hours && { hours }) },
    });
  },
};

function requireInviteManager({ me, tables }: Call, serverId: string): ServerRow {
  const server = requireServer(tables, me, serverId);
  requirePermission(server, me, 'can_manage_invites');
  return server;
}

const openInvitesOf = (call: Call, serverId: string) =>
  call.tables.invites.filter(
    ({ code, server_id }) => server_id === serverId && openInvite(call, code),
  );
