import { randomBytes } from 'node:crypto';
import { authorName } from '#backend/local/people/people.ts';
import { joinServer } from '#backend/local/servers/membership.ts';
import { openInvite } from '#backend/local/servers/open-invite.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf, requirePermission, requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

const HOUR_MS = 3_600_000;
const USUAL_HOURS = 168;

export const invites: Router<'invites'> = {
  create({ serverId, hours = USUAL_HOURS, maxUses = null }, call) {
    const { me, tables, hub, now } = call;
    const server = requireServer(tables, me, serverId);
    requirePermission(server, me, 'can_invite');
    // The client takes letters and digits alone for a code.
    const code = randomBytes(8).toString('hex');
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
    if (joined && memberOf(joined, me._id)) return { serverId: joined._id };
    const found = openInvite(call, code);
    if (!found) throw new Refusal(404, 'NOT_FOUND', "This invite doesn't work any more.");
    const { invite, server } = found;
    joinServer(call, server, acceptRules);
    if (invite.uses_left !== null) {
      tables.invites.patch(code, { uses_left: invite.uses_left - 1 });
      hub.fire(`invites:server:${server._id}`);
    }
    return { serverId: server._id };
  },
};
