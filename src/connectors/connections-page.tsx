/*
 * Puts the connectors that a whole server shares into that server's settings. The exported section
 * joins a page, a view, the words it is found by and a test of rights, and the view hands the open
 * server's id on to the list.
 */
import { GlobalConnectors } from '#src/connectors/global-connectors.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can, type Place } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import { ServerConnectors } from '#storybook/src/components/app/servers/server-connectors.tsx';

function Connectors() {
  // Undefined while no server is open, and then nothing is drawn. The id is also the key below, so
  // going to another server mounts the list anew.
  const serverId = usePlace(({ server }) => server?._id);
  return (
    serverId && (
      <ServerConnectors>
        <GlobalConnectors key={serverId} serverId={serverId} />
      </ServerConnectors>
    )
  );
}

/** Who finds the server's own connectors in its settings. */
export const seesConnectors = (place: Place): boolean =>
  can(place, 'can_manage_server') || can(place, 'can_manage_connectors');

export const connections: Section = {
  page: 'server-connections',
  View: Connectors,
  applies: seesConnectors,
  rows: [
    {
      anchor: 'server-connectors',
      label: 'Global connectors',
      keywords: 'mcp linear sentry notion tools bots',
    },
  ],
};
