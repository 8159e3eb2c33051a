import { RpcError } from '#realtime/rpc.ts';
import type { RosterSource } from '#src/calls/media/types.ts';
import { live } from '#src/lib/backend/link.ts';

/** The backend's list of who is in the room. While it can't be had, the last one holds. */
export const watchLiveOf =
  (answers: Pick<typeof live, 'query'>): RosterSource =>
  ({ channelId, serverId }, listen) => {
    const query = answers.query('voice.sfuTracks', { channelId, serverId });
    let isWatched = true;
    // What is known at first is from an earlier call, and lists people who have left since.
    let isFresh = false;
    const look = () => {
      const { status, data, error, fetching } = query.getSnapshot();
      if (!isWatched || !isFresh || fetching) return;
      if (status === 'ready' && data) listen(data);
      else if (error instanceof RpcError && error.status === 404) listen(undefined);
    };
    const release = query.subscribe(look);
    void query.refetch().then(() => {
      isFresh = true;
      look();
    });
    return () => {
      isWatched = false;
      release();
    };
  };

export const watchLive = watchLiveOf(live);
