/*
 * Shows the person's friends, with who is online, while direct messages are open without a
 * conversation. If the address names a conversation, the page holds back while that one is
 * arriving or the list is still loading, so friends don't flash up in its place. Once loading has
 * failed, or the list is there, it no longer waits for the list.
 */
import { type ReactNode, useMemo } from 'react';
import { toMember } from '#src/chat/lines/member-look.ts';
import { openConversation } from '#src/conversations/open-conversation.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS, type Place } from '#src/workspace/place-store.ts';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import { Friends } from '#storybook/src/components/app/people/friends.tsx';

/** While no conversation is open among them. */
export function FriendsHome({ otherwise }: { otherwise: ReactNode }) {
  // Another page's content is passed through untouched when this one isn't due.
  const shown = usePlace((place) => place.sid === DMS && !isComing(place));
  return shown ? <Everybody /> : otherwise;
}

/** The conversation that the address names was just made, or the list that has it still loads. */
const isComing = ({ cid, dms, arriving, failed }: Place) =>
  arriving || (cid !== undefined && !dms && !failed);

function Everybody() {
  const { leading } = useHeaderSlots();
  const friends = useQuery('presence.friends');
  // The flag picks the panel; what remains goes to the panel as its props.
  const { failed, ...retry } = useRetry(friends);
  const { data } = friends;
  // Stays undefined until the friends are loaded, which differs from an empty list, and is rebuilt
  // only when the data changes.
  const rows = useMemo(
    () => data?.map(({ user, online }) => ({ id: user.id, member: toMember(user, { online }) })),
    [data],
  );
  return (
    <Friends
      friends={rows}
      failed={failed && <LoadFailedPanel what="your friends" className="flex-1" {...retry} />}
      leading={leading}
      onMessage={openConversation}
    />
  );
}
