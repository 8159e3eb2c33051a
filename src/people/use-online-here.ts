import { type QueryResult, useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { roomHere } from '#src/workspace/place-store.ts';

/** What `pick` takes of the ids of who is online in the open room. */
export function useOnlineHere<Part>(pick: (ids: readonly string[]) => Part): QueryResult<Part> {
  const room = usePlace(roomHere);
  return useQuery('presence.room', { room: room ?? '' }, { enabled: room !== undefined, pick });
}
