/** The open room's conversation, which the screens around it draw, or keep while they cover it. */
import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import { WithRoom } from '#src/chat/panes/with-room.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { type Place, roomHere } from '#src/workspace/place-store.ts';

const RoomContext = createContext<ChatRoom | undefined>(undefined);

/** Tells the room that a pane shows it. Until then nobody reads what arrives. */
const ShowingContext = createContext<(panes: -1 | 1) => void>(() => {});

function shownIn(place: Place) {
  const room = roomHere(place);
  return room === undefined ? undefined : { room, channelId: place.channel?._id ?? place.cid };
}

export function OpenRoom({ children }: { children: ReactNode }) {
  const open = usePlace(shownIn);
  const [panes, setPanes] = useState(0);
  const showing = useMemo(() => (more: -1 | 1) => setPanes((now) => now + more), []);
  if (!open) return children;
  return (
    <ShowingContext value={showing}>
      <WithRoom key={open.room} {...open} hidden={!panes}>
        {(room) => <RoomContext value={room}>{children}</RoomContext>}
      </WithRoom>
    </ShowingContext>
  );
}

/** For the pane that shows the conversation. */
export function useShownRoom(): ChatRoom | undefined {
  const showing = use(ShowingContext);
  useEffect(() => {
    showing(1);
    return () => showing(-1);
  }, [showing]);
  return use(RoomContext);
}
