/*
 * Changes who can see a server, and tells beforehand what members and moderators would gain or
 * lose by it. Both procedures take the new grants from grantsAfter, so the preview and the saved
 * change follow the same rule. Only the preview compares the two states, through heldBy.
 */
import { logAct } from '#backend/local/audit/log-act.ts';
import { changeServer, requireOwned } from '#backend/local/servers/change-server.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Grant, ServerRow } from '#backend/local/storage/rows.ts';
import { PERMISSIONS, type PermissionName } from '#backend/permission-names/index.ts';

/** What strangers could run up bills with: members have it in private servers alone. */
const AMONG_FRIENDS: readonly PermissionName[] = [
  'can_create_bots',
  'can_create_projects',
  'can_spend_server_credits',
];

type Visibility = ServerRow['visibility'];

export const visibility: Router<'servers'> = {
  visibilityChange({ serverId, visibility }, call) {
    const server = requireOwned(call, serverId);
    const next = grantsAfter(server, visibility);
    const differ = (role: 'member' | 'moderator') => {
      const [before, after] = [server.grants, next].map((grants) => heldBy(server, grants, role));
      // What one state has and the other lacks. If members lose can_create_bots, it is off for
      // them, but not for moderators who were also granted it as a group.
      const only = (one: typeof before, other: typeof before) =>
        PERMISSIONS.filter((permission) => one?.has(permission) && !other?.has(permission));
      return { on: only(after, before), off: only(before, after) };
    };
    return { member: differ('member'), moderator: differ('moderator') };
  },

  setVisibility({ serverId, visibility }, call) {
    const server = requireOwned(call, serverId);
    if (server.visibility === visibility) return;
    if (server.kind === 'business' && visibility === 'public') {
      throw new Refusal(403, 'BUSINESS', 'A business server stays private.');
    }
    // Visibility and grants go into one change, so the server isn't public with the grants of a
    // private one.
    changeServer(call, serverId, { visibility, grants: grantsAfter(server, visibility) });
    tellRights(call, server);
    // People can hide from those whom they meet in public servers alone.
    call.hub.fire('presence:online');
    logAct(call, serverId, { kind: 'visibility', detail: { visibility } });
  },
};

/** Moderators have what members have, and more. */
const heldBy = ({ _id }: ServerRow, grants: Grant[], role: 'member' | 'moderator') => {
  // For a member both entries are the same subject, which changes nothing in the lookup.
  const subjects = ['member', role].map((one) => `server:${_id}#${one}`);
  return new Set(
    grants.flatMap(({ subject, permission }) => (subjects.includes(subject) ? [permission] : [])),
  );
};

function grantsAfter({ _id, visibility, grants }: ServerRow, next: Visibility): Grant[] {
  if (visibility === next) return grants;
  const subject = `server:${_id}#member`;
  // Takes these permissions from members as a group only: grants to single people or to moderators
  // stay. It also keeps the line that adds them from making duplicates.
  const others = grants.filter(
    (grant) => grant.subject !== subject || !AMONG_FRIENDS.includes(grant.permission),
  );
  if (next === 'public') return others;
  // Leaving public gives members all three, even one that was taken from them earlier. These
  // grants name no giver and no time.
  return [...others, ...AMONG_FRIENDS.map((permission) => ({ permission, subject }))];
}
