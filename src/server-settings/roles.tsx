/*
 * Shows which permissions the roles of the open server hold and lets the viewer switch those
 * within their reach. The grants come from a query of their own, while the viewer's rights and
 * rank come from the place. Each switch sends one request, a grant or a revocation, with the role
 * as its subject.
 */
import { OFFERED_PERMISSIONS } from '#backend/permission-names/index.ts';
import { memberRank } from '#backend/permission-names/ranks.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { RolesPage } from '#storybook/src/components/app/servers/roles-page.tsx';
import { roleSubject } from '#storybook/src/lib/permission-text.ts';

function Roles() {
  const server = usePlace((place) => place.server);
  const me = usePlace((place) => place.me?.id);
  const serverId = server?._id ?? '';
  const grants = useQuery('members.permissions', { serverId }, { enabled: !!server });
  const retry = useRetry(grants);
  const mine = server?.members.find(({ id }) => id === me);
  // The viewer has to be found among the members too, as the rank is worked out from that record.
  if (!server || !mine) return null;
  if (retry.failed && !grants.data) return <LoadFailedLine what="permissions" {...retry} />;
  const rank = memberRank(mine);
  // A permission can be switched only by somebody who holds it and stands above the role. With
  // rank 1 the moderator column is closed, since 1 > 1 fails, while the other is open, since 1 >
  // 0.
  return (
    <RolesPage
      serverId={serverId}
      permissions={OFFERED_PERMISSIONS}
      grants={grants.data}
      editable={(permission, role) =>
        server.can.includes(permission) && rank > (role === 'moderator' ? 1 : 0)
      }
      onChange={(permission, role, on) => {
        const change = { serverId, permission, subject: roleSubject(serverId, role) };
        void attempt(
          on ? rpc.members.grantPermission(change) : rpc.members.revokePermission(change),
        );
      }}
    />
  );
}

export const roles: Section = {
  page: 'server-roles',
  View: Roles,
  applies: (place) => can(place, 'can_manage_roles'),
  rows: [
    {
      anchor: 'server-roles',
      label: 'Roles and permissions',
      keywords: 'moderator member admin permission switch who can',
    },
  ],
};
