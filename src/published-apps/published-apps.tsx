/** The apps that bots have published: one's own, and those of a server. */
import { succeeds } from '#src/lib/backend/failures.ts';
import { live, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { SettingsSection } from '#src/workspace/regions.ts';
import {
  AppDomains,
  PublishedApps,
} from '#storybook/src/components/app/billing/published-apps.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';

/** No live topic tells of apps: whoever changes one asks again, also where that failed. */
async function change(call: Promise<unknown>) {
  // Waits until the call has settled before asking again, as an earlier answer could still show
  // the old state.
  const went = await succeeds(call, 'Something went wrong.');
  // All three are asked again whatever was changed, so callers needn't know which lists are
  // touched. Moving an app, for one, can change both the person's list and the server's.
  for (const name of ['apps.domains', 'apps.server', 'apps.mine'] as const) {
    // Not awaited: the caller learns how the change went without waiting for the new lists.
    void live.refetch(name);
  }
  return went;
}

/**
 * Serves both pages. For a server, its answer decides whether changes are allowed; for one's own
 * apps they always are.
 */
function AppDomainPanel({ projectId, canChange }: { projectId: string; canChange: boolean }) {
  const domains = useQuery('apps.domains', { projectId });
  const retry = useRetry(domains);
  // The failure takes the panel's place only while there is nothing to show. Once domains have
  // arrived, a later failure leaves them standing.
  if (retry.failed && !domains.data) return <LoadFailedLine what="its domains" {...retry} />;
  return (
    <AppDomains
      state={domains.data}
      canChange={canChange}
      onAdd={(hostname) => change(rpc.apps.addDomain({ projectId, hostname }))}
      onCheck={(domainId) => change(rpc.apps.domainStatus({ projectId, domainId }))}
      onRemove={({ domainId, hostname }) =>
        change(rpc.apps.removeDomain({ projectId, domainId, hostname }))
      }
      onProtect={(on) => void change(rpc.apps.protect({ projectId, on }))}
    />
  );
}

function ServerApps() {
  const serverId = usePlace((place) => place.server?._id);
  // Chooses the wording only. A server of another kind may still list apps, and then the text says
  // where they come from.
  const business = usePlace((place) => place.server?.kind === 'business');
  // Without an open server the query is disabled, so the empty id never goes out.
  const found = useQuery('apps.server', { serverId: serverId ?? '' }, { enabled: !!serverId });
  const retry = useRetry(found);
  // Shows nothing while the first answer is on its way, and the line with the retry once that has
  // failed.
  if (!found.data) return retry.failed && <LoadFailedLine what="the apps" {...retry} />;
  const { apps, canChange } = found.data;
  // The key makes the list start afresh when another server is opened, so nothing held inside it
  // carries over from the previous one.
  return (
    <PublishedApps
      key={serverId}
      description={
        business
          ? 'Apps people here published. They belong to the server and stay when someone leaves.'
          : 'Apps published here that belong to the server, from when it was a business server.'
      }
      empty={
        business
          ? 'No apps yet. When a bot publishes an app here, it shows up in this list.'
          : 'Apps published here belong to the people who published them.'
      }
      apps={apps}
      detail={({ projectId }) => <AppDomainPanel projectId={projectId} canChange={canChange} />}
    />
  );
}

function MyApps() {
  const found = useQuery('apps.mine');
  const retry = useRetry(found);
  if (!found.data) return retry.failed && <LoadFailedLine what="your apps" {...retry} />;
  const { apps, servers } = found.data;
  return (
    <PublishedApps
      description="Apps bots published for you. In a business server, apps belong to the server instead."
      empty="No apps yet. Ask a bot to publish one."
      apps={apps}
      detail={({ projectId }) => <AppDomainPanel projectId={projectId} canChange />}
      move={{
        servers,
        // Passes the outcome of the move back to the list, and change has both lists asked for
        // again.
        onMove: (projectId, serverId) => change(rpc.apps.move({ projectId, serverId })),
      }}
    />
  );
}

export const myApps: SettingsSection = {
  page: 'apps',
  View: MyApps,
  rows: [
    {
      anchor: 'apps',
      label: 'Your apps',
      keywords: 'published apps custom domain dns sign-in move server',
    },
  ],
};

/**
 * The page name has to match the key under which the feature lists its settings pages. The anchor
 * is the same as in myApps, but the page tells the two apart.
 */
export const serverApps: SettingsSection = {
  page: 'server-apps',
  View: ServerApps,
  rows: [
    {
      anchor: 'apps',
      label: 'Server apps',
      keywords: 'published apps custom domain dns company sign-in',
    },
  ],
};
