/** Whether anybody may join the open server, and what they read before they do. */
import { RpcError } from '#realtime/rpc.ts';
import { attempt, sayError } from '#src/lib/backend/failures.ts';
import { backendUrl, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { can, isManager } from '#src/workspace/place-store.ts';
import type { SettingsSection as Section } from '#src/workspace/regions.ts';
import {
  ServerListing,
  ServerRules,
  ServerVisibility,
} from '#storybook/src/components/app/servers/public-page.tsx';
import { ServerEmailDomains } from '#storybook/src/components/app/servers/server-email-domains.tsx';
import { tellLoss } from '#storybook/src/lib/offer-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * The key gives each server a fresh control, so a choice begun for one is not confirmed for the
 * next. onPreview returns its answer to the control, while the result of onConfirm is dropped.
 */
function Visibility() {
  const server = usePlace((place) => place.server);
  if (!server) return null;
  const { _id: serverId, visibility } = server;
  return (
    <ServerVisibility
      key={serverId}
      visibility={visibility}
      onPreview={(to) => attempt(rpc.servers.visibilityChange({ serverId, visibility: to }))}
      onConfirm={(to) => void attempt(rpc.servers.setVisibility({ serverId, visibility: to }))}
    />
  );
}

/**
 * The description goes through savesText, whose true or false is returned to the field. Asking for
 * a listing has no typed text to lose, so a plain attempt does.
 */
function Listing() {
  const server = usePlace((place) => place.server);
  const me = usePlace((place) => place.me?.id);
  if (!server) return null;
  const { _id: serverId, description, listing, owner_id, visibility } = server;
  return (
    <ServerListing
      key={serverId}
      description={description}
      listing={listing}
      owner={owner_id === me}
      isPublic={visibility === 'public'}
      link={backendUrl(`/s/${serverId}`)}
      onDescription={(text) =>
        savesText(serverId, text, rpc.servers.setDescription({ serverId, description: text }))
      }
      onAsk={() => attempt(rpc.servers.askListing({ serverId }))}
    />
  );
}

function Domains() {
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  const { data } = useQuery('servers.emailDomains', { serverId }, { enabled: !!serverId });
  // Shows nothing before the answer has come, nor when it says that the server is no business.
  // After that the whole answer is spread into the props, so a new field in it reaches the
  // component too.
  if (!data?.business) return null;
  const set = (domain: string, on: boolean) =>
    attempt(rpc.servers.setEmailDomain({ serverId, domain, on }));
  return (
    <ServerEmailDomains
      {...data}
      onAdd={(domain) => set(domain, true)}
      onRemove={(domain) => set(domain, false)}
    />
  );
}

function Rules() {
  // An empty string stands both for no open server and for a server without rules.
  const serverId = usePlace(({ server }) => server?._id) ?? '';
  const rules = usePlace(({ server }) => server?.rules) ?? '';
  return (
    <ServerRules
      key={serverId}
      rules={rules}
      onSave={(text) => savesText(serverId, text, rpc.servers.setRules({ serverId, rules: text }))}
    />
  );
}

/**
 * Tells whether it went through. It is saved when the field goes, be it with the right to change it:
 * nobody can try again there.
 */
async function savesText(serverId: string, words: string, call: Promise<unknown>) {
  // The caller has started the request already, so this only waits for it. A failure comes back as
  // false, not as a rejection, and the person is told here.
  try {
    await call;
    return true;
  } catch (error) {
    const told = sayError(error, "Couldn't save that.");
    // Read after the wait, not before it: the person may have opened another server while the save
    // was on its way.
    const place = getPlace();
    // The window may hear only later that the right is gone, and the field with it.
    const isRefused = error instanceof RpcError && error.status === 403;
    // The field is still there only if the same server is open and the person still manages it.
    // Say the rules of one server fail to save after a switch to another: the ids differ, so
    // tellLoss gets the message together with the typed words, which have no field left to stand
    // in. Had the person stayed, a toast would do, as the text is still in front of them.
    const isThere = place.server?._id === serverId && isManager(place);
    if (isThere && !isRefused) toast.error(told);
    else tellLoss(told, words);
    return false;
  }
}

export const visibility: Section = {
  page: 'server',
  View: Visibility,
  // This section has a right of its own, while the others on this page go by isManager.
  applies: (place) => can(place, 'can_set_visibility'),
  rows: [
    {
      anchor: 'server-visibility',
      label: 'Who can join',
      keywords: 'public private open visibility',
    },
  ],
};

/**
 * It has no rows, so it brings no labels or keywords for the settings search.
 */
export const listing: Section = { page: 'server', View: Listing, applies: isManager };

export const domains: Section = {
  page: 'server',
  View: Domains,
  // The kind is known from the place, so other servers never get as far as the query. Domains
  // still checks `business` in the answer by itself.
  applies: (place) => isManager(place) && place.server?.kind === 'business',
  rows: [
    {
      anchor: 'server-email-domains',
      label: 'Company email domains',
      keywords: 'business work email domain who can join company',
    },
  ],
};

export const rules: Section = {
  page: 'server',
  View: Rules,
  applies: isManager,
  rows: [{ anchor: 'server-rules', label: 'Rules', keywords: 'accept joining conduct' }],
};
