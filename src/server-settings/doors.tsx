/** Who gets in by invite: joins are paused, and links revoked, as when a raid is on. */
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { PauseJoins, ServerInvites } from '#storybook/src/components/app/servers/server-doors.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';

/**
 * The end of the pause is read from the place, not from a query of its own, so nothing here has to
 * be fetched again after onPause.
 */
function Joins() {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  const pausedUntil = usePlace(({ server }) => server?.joins_paused_until);
  return (
    <SettingsSection title="Joins">
      <PauseJoins
        pausedUntil={pausedUntil ?? null}
        onPause={(hours) => attempt(rpc.invites.pauseJoins({ serverId, hours }))}
      />
    </SettingsSection>
  );
}

/**
 * One handler serves both ways of revoking: with a code it ends that link, and without one the
 * call carries only the server, which revokes every link.
 */
function Invites() {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  // Until a server is open there is no id to ask with, so the query stays off.
  const invites = useQuery('invites.list', { serverId }, { enabled: !!serverId });
  const retry = useRetry(invites);
  // Links that were fetched earlier stay on screen while a later failure is retried.
  if (retry.failed && !invites.data) return <LoadFailedLine what="invite links" {...retry} />;
  return (
    <ServerInvites
      invites={invites.data}
      onRevoke={(code) => attempt(rpc.invites.revoke({ serverId, ...(code && { code }) }))}
    />
  );
}

export const joins: Section = {
  page: 'server-people',
  View: Joins,
  // The views don't check this right themselves; Invites below has the same condition.
  applies: (place) => can(place, 'can_manage_invites'),
  rows: [{ anchor: 'server-joins', label: 'Pause joins', keywords: 'raid lock stop new members' }],
};

export const invites: Section = {
  page: 'server-people',
  View: Invites,
  applies: (place) => can(place, 'can_manage_invites'),
  rows: [{ anchor: 'server-invites', label: 'Invite links', keywords: 'revoke links codes' }],
};
