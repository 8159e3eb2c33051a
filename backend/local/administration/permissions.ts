/*
 * Shows who holds which permission in a server, and lets people give and take them. Both
 * directions run through change, which checks the actor's rights, has targetOf turn the subject
 * into a name and a rank, and compares ranks before it writes. A subject is one person, or all
 * members or all moderators of the server. Only a change that makes a difference is saved, told
 * and logged.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { authorName } from '#backend/local/people/people.ts';
import { changeServer } from '#backend/local/servers/change-server.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import {
  permissionsOf,
  placeOf,
  readersOf,
  requirePermission,
  requireServer,
  standingOf,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Grant, ServerRow } from '#backend/local/storage/rows.ts';
import { memberRank } from '#backend/permission-names/ranks.ts';

export const permissions: Router<'members'> = {
  permissions({ serverId }, { me, tables }) {
    const server = requireServer(tables, me, serverId);
    // Whoever can manage roles sees all grants. Others see their own and those of groups, but not
    // what another person was given.
    const runs = permissionsOf(server, me._id).includes('can_manage_roles');
    return server.grants
      .filter(
        ({ subject }) => runs || subject === `user:${me._id}` || subject.startsWith('server:'),
      )
      .map(({ permission, subject, by_id, at }) => ({
        permission,
        subject,
        ...(by_id && { by: authorName(tables, by_id) }),
        ...(at && { at }),
      }));
  },

  grantPermission: (grant, call) => change(call, grant, true),
  revokePermission: (grant, call) => change(call, grant, false),

  botAccess({ serverId, botId }, { me, tables }) {
    const server = requireServer(tables, me, serverId);
    requirePermission(server, me, 'can_manage_roles');
    const bot = tables.bots.get(botId);
    // A bot of another server is refused just like one that doesn't exist.
    if (bot?.room !== serverId) throw notFound('bot');
    const home = placeOf(tables, bot.channel_id);
    // Without a place to be found there are no readers, and the list of askers is empty.
    const askers = home ? readersOf(tables, home) : [];
    return {
      roles: server.bot_roles?.[botId] ?? [],
      askers: askers
        .filter((id) => id !== bot.by_id && permissionsOf(server, id).includes('can_ask_bots'))
        .map((id) => ({ id, name: authorName(tables, id) })),
    };
  },
};

type Asked = Pick<Grant, 'permission' | 'subject'> & { serverId: string };

/** Nobody gives or takes what they don't hold, nor from whom they don't outrank. */
function change(call: Call, { serverId, permission, subject }: Asked, on: boolean) {
  const { me, tables, now } = call;
  const server = requireServer(tables, me, serverId);
  // Both are needed: someone with can_manage_roles but without can_ban can't give or take can_ban.
  requirePermission(server, me, 'can_manage_roles');
  requirePermission(server, me, permission);
  const mine = standingOf(tables, server, me._id);
  const { name, rank, id } = targetOf(call, server, subject);
  // The actor must stand strictly higher. With rank 1 one can change what members have (rank 0),
  // but not what moderators have (rank 1). Nobody changes their own grants.
  if (!mine || id === me._id || memberRank(mine) <= rank) throw forbidden();

  const isIt = (grant: Grant) => grant.permission === permission && grant.subject === subject;
  // Giving what is there, or taking what isn't, ends here without a write or a log entry.
  if (server.grants.some(isIt) === on) return;
  const others = server.grants.filter((grant) => !isIt(grant));
  const grant = { permission, subject, by_id: me._id, at: now() };
  changeServer(call, serverId, { grants: on ? [...others, grant] : others });
  tellRights(call, server);
  logAct(call, serverId, {
    kind: 'permission',
    targetName: name,
    targetId: id,
    detail: { permission, on },
  });
}

/** Whom a subject stands for, and how high they stand. */
function targetOf({ tables }: Call, server: ServerRow, subject: string) {
  // Groups have no id, so the check for oneself in change can't match them, and the log gets no
  // targetId.
  if (subject === `server:${server._id}#member`) return { name: 'members', rank: 0 };
  if (subject === `server:${server._id}#moderator`) return { name: 'moderators', rank: 1 };
  const id = /^user:(.+)$/s.exec(subject)?.[1] ?? '';
  const standing = standingOf(tables, server, id);
  if (!standing) throw notFound('member');
  return { name: authorName(tables, id), rank: memberRank(standing), id };
}
