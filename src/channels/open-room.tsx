/** The open room's conversation, which the screens around it draw, or keep while they cover it. */
import { createContext, type ReactNode, use, useCallback, useEffect, useState } from 'react';
import { WithRoom } from '#src/chat/panes/with-room.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { CARDS, type Place, roomHere } from '#src/workspace/place-store.ts';

const RoomContext = createContext<ChatRoom | undefined>(undefined);

/** A pane that shows the room. With `reads`, who looks at it has read what is there. */
type Pane = { reads: boolean };

/** Tells the room of a pane, until the release. Without any, nobody reads what arrives. */
const ShowingContext = createContext<(pane: Pane) => () => void>(() => () => {});

function shownIn(place: Place) {
  const room = roomHere(place);
  if (room === undefined) return;
  return { room, channelId: place.cid === CARDS ? undefined : (place.channel?._id ?? place.cid) };
}

export function OpenRoom({ children }: { children: ReactNode }) {
  const open = usePlace(shownIn);
  const [panes, setPanes] = useState<readonly Pane[]>([]);
  const showing = useCallback((pane: Pane) => {
    setPanes((now) => [...now, pane]);
    return () => setPanes((now) => now.filter((other) => other !== pane));
  }, []);
  if (!open) return children;
  return (
    <ShowingContext value={showing}>
      <WithRoom
        key={open.room}
        {...open}
        hidden={!panes.length}
        readOnView={panes.every(({ reads }) => reads)}
      >
        {(room) => <RoomContext value={room}>{children}</RoomContext>}
      </WithRoom>
    </ShowingContext>
  );
}

/** For the pane that shows the conversation. */
export function useShownRoom({ reads = true }: Partial<Pane> = {}): ChatRoom | undefined {
  const showing = use(ShowingContext);
  useEffect(() => showing({ reads }), [showing, reads]);
  return use(RoomContext);
}
