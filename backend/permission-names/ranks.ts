/** Who may act on whom in a server: the client's menus and the backend go by the same rules. */
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { MemberRecord, MemberRole } from '#backend/records/server.ts';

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
  can: readonly PermissionName[],
  role: 'admin' | MemberRole,
): boolean {
  if (them.role === 'owner') return false;
  if (me.role === 'owner') return true;
  const rank = memberRank(me);
  return (
    role !== 'admin' && can.includes('can_manage_roles') && rank > 1 && rank > memberRank(them)
  );
}
