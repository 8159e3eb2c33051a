/** Who may act on whom in a server: the client's menus and the backend go by the same rules. */
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { MemberRecord, MemberRole, ServerRecord } from '#backend/records/server.ts';

type Ranked = Pick<MemberRecord, 'role' | 'roles'>;

export function memberRank({ role, roles }: Ranked): number {
  if (role === 'owner') return 3;
  if (role === 'admin') return 2;
  return roles.includes('moderator') ? 1 : 0;
}

/** Plain members stand below everybody: one who may remove people may remove another. */
export function isBelow(them: Ranked, me: Ranked): boolean {
  const rank = memberRank(them);
  return rank === 0 || (them.role !== 'owner' && rank < memberRank(me));
}

/** Whether `me`, who holds the permissions `can`, may give them that role and take it away. */
export function mayChangeRole(
  them: Ranked,
  me: Ranked,
  can: readonly string[],
  role: 'admin' | MemberRole,
): boolean {
  if (them.role === 'owner') return false;
  if (me.role === 'owner') return true;
  const rank = memberRank(me);
  return (
    role !== 'admin' && can.includes('can_manage_roles') && rank > 1 && rank > memberRank(them)
  );
}

/** What `me`, who holds the permissions `can`, may do about another person in the server. */
export function actsOn(
  them: Ranked,
  me: Ranked,
  can: readonly string[],
  kind: ServerRecord['kind'] = 'community',
) {
  const holds = (permission: PermissionName) => can.includes(permission);
  const isUnder = isBelow(them, me);
  const mayGive = (role: 'admin' | MemberRole) => mayChangeRole(them, me, can, role);
  return {
    admin: mayGive('admin'),
    moderator: mayGive('moderator'),
    billingAdmin: kind === 'business' && mayGive('billing_admin'),
    timeout: isUnder && holds('can_timeout'),
    remove: isUnder && holds('can_kick'),
    ban: isUnder && holds('can_ban'),
    /** What they hold themselves. */
    givePermissions: holds('can_manage_roles') && memberRank(me) > memberRank(them),
  };
}
