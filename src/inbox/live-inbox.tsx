/*
 * Feeds the inbox panel from four live queries and acts on what is pressed in it. Mentions need
 * only their own query, while unreads wait for the summary, the servers and the conversations
 * together. Opening an entry looks it up by key, goes to its target and closes the panel. Other
 * features add tabs of their own.
 */
import { useAuthor, usePerson } from '#src/chat/lines/people.ts';
import { mentionEntry, type PlacedEntry, unreadEntries } from '#src/inbox/entries.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { useNetwork } from '#src/lib/live-guard/use-network.ts';
import { entriesOf } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { Inbox } from '#storybook/src/components/app/panels/inbox.tsx';

type LiveInboxProps = { tab: string; onTabChange: (tab: string) => void; onClose: () => void };

export function LiveInbox({ tab, onTabChange, onClose }: LiveInboxProps) {
  const mentions = useQuery('inbox.mentionsOfMe');
  const unread = useQuery('unread.list');
  const servers = useQuery('servers.list');
  const dms = useQuery('dms.list');
  // The shared `failed` is left out, because the panel gets one flag for each tab. Unreads count
  // as failed only where a failing query has no earlier data to show.
  const { failed: _, ...retry } = useRetry(mentions, unread, servers, dms);
  const online = useNetwork();
  const authorOf = useAuthor();
  const personOf = usePerson();

  // Undefined means not loaded yet, as against an empty list, which means that nothing waits.
  const entries: Record<'mentions' | 'unreads', PlacedEntry[] | undefined> = {
    mentions: mentions.data?.map((message) => mentionEntry(message, authorOf)),
    unreads:
      unread.data && servers.data && dms.data
        ? unreadEntries(unread.data, servers.data, dms.data, personOf)
        : undefined,
  };

  // One lookup serves both tabs: mentions have message ids as keys, unreads have rooms.
  function open(key: string) {
    const found = [...(entries.mentions ?? []), ...(entries.unreads ?? [])].find(
      (entry) => entry.key === key,
    );
    // The lists are live, so an entry may have gone by the time its key arrives.
    if (!found) return;
    // The button that opened the inbox goes with its channel, and can't have the focus back.
    const leaves = found.target.channelId !== getPlace().cid;
    // `leaves` has to be worked out before this call, which changes the place it is compared with.
    // From boats to oars it is true, and the message field is asked for.
    openPlace(found.target, { closeSearch: true, write: leaves });
    onClose();
  }

  return (
    <Inbox
      {...retry}
      tab={tab}
      onTabChange={onTabChange}
      others={entriesOf('inboxTabs').map(({ name, entry: { label, View } }) => ({
        tab: name,
        label,
        content: <View onClose={onClose} />,
      }))}
      entries={entries}
      failed={{
        mentions: mentions.status === 'error',
        unreads: [unread, servers, dms].some(({ status, data }) => status === 'error' && !data),
      }}
      offline={!online}
      onOpen={open}
      onMarkRead={(room) => succeeds(rpc.unread.markRoomRead({ room }))}
    />
  );
}
