/*
 * Shows the connectors of a server's global environment and lets those with the right change them.
 * One query finds the environment attached to the server, and its id then enables a second query
 * for the connectors. Edits don't build on what these queries hold: they read the list from the
 * backend, change it and save it whole, and then both queries are refreshed. Connectors of unknown
 * status are tried as soon as they are listed.
 */
import { useEffect, useEffectEvent } from 'react';
import type { EnvironmentLists } from '#backend/records/environment.ts';
import { editLists } from '#src/connectors/edit-lists.ts';
import {
  checkUnknownConnectors,
  linkOf,
  projectConnectors,
} from '#src/connectors/project-connectors.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import { ConnectorsSection } from '#storybook/src/components/app/project-connectors/connectors-section.tsx';

/** What all bots of a server are connected to. The first connector makes the environment for them. */
export function GlobalConnectors({ serverId }: { serverId: string }) {
  const target = `server:${serverId}`;
  const mayChange = usePlace((place) => can(place, 'can_manage_connectors'));
  const attached = useQuery('environments.attached', { target });
  // Empty until an environment is known, which holds back the list query and the checks.
  const environmentId = attached.data?.id ?? '';
  const list = useQuery(
    'connectors.list',
    { environmentId, serverId },
    { enabled: !!environmentId },
  );
  const retry = useRetry(attached, list);
  // Null means that the server has no environment yet, so the list is empty. Undefined means that
  // nothing has been heard so far.
  const items = attached.data === null ? [] : list.data?.connectors;
  const refresh = () => Promise.all([attached.refetch(), environmentId && list.refetch()]);

  // Sees the current id and refresh without making them reasons to run again; only new items are.
  const checkNew = useEffectEvent(() => checkUnknownConnectors(environmentId, items, refresh));
  useEffect(() => {
    if (items) void checkNew();
  }, [items]);

  const findId = async () => (await rpc.environments.global({ serverId })).id;
  const lists = {
    async read() {
      // Read from the backend, since another admin may have changed the list after this page
      // loaded it.
      const { connectors } = await rpc.connectors.list({ environmentId: await findId(), serverId });
      return { connectors: connectors.map(linkOf) };
    },
    // The change also carries the "before" that editLists adds, by which the backend can refuse a
    // save based on an old list.
    save: async (change: Partial<EnvironmentLists>) =>
      rpc.environments.update({ id: await findId(), ...change }),
  };

  // A failed refresh doesn't take away connectors that are already shown.
  if (retry.failed && !items) return <LoadFailedLine what="connectors" {...retry} />;
  return (
    <ConnectorsSection
      disabled={!mayChange || list.data?.canEdit === false}
      connectors={projectConnectors({
        environmentId,
        findId,
        level: { name: 'Global', slug: 'global' },
        items,
        refresh,
        edit: (change) => editLists(lists, change),
      })}
    />
  );
}
