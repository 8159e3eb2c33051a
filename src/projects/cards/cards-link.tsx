/*
 * Draws the row among a server's channels that opens its cards. Guests get no row, and neither
 * does anybody without an open server; the row is active while the cards are what is open.
 */
import { LayoutGrid } from 'lucide-react';
import { openPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { ChannelRow } from '#storybook/src/components/app/channels/channel-row.tsx';

/** Leads from the channels of a server to its cards. */
export function CardsLink() {
  const serverId = usePlace(({ server, me }) => (me?.isGuest ? undefined : server?._id));
  const active = usePlace(({ cid }) => cid === CARDS);
  if (serverId === undefined) return null;
  return (
    <ChannelRow
      name="Cards"
      icon={LayoutGrid}
      active={active}
      unread={false}
      muted={false}
      onClick={() => openPlace({ room: serverId, channelId: CARDS })}
    />
  );
}
