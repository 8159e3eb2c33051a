import { useEffect, useState, useSyncExternalStore } from 'react';
import { tellSourceMissing } from '#src/chat/notices.ts';
import { createCatchUps } from '#src/chat/room/catch-up.ts';
import { rpc } from '#src/lib/backend/link.ts';

/** A room's private panel, for as long as the room stays in the same place. */
export function useCatchUp(place: string) {
  const [catchUps] = useState(() =>
    createCatchUps({
      findSource: ({ id, channel_id, room, parent_id }) =>
        rpc.catchup.source({ id, channel_id, room, parent_id }),
      sourceMissing: tellSourceMissing,
    }),
  );
  useEffect(() => catchUps.enter(place), [catchUps, place]);
  const catchUp = useSyncExternalStore(catchUps.subscribe, () => catchUps.snapshot(place));
  return { catchUp, catchUps };
}
