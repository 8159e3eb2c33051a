import { RpcError } from '#realtime/rpc.ts';
import type { RosterSource } from '#src/calls/media/types.ts';
import { live } from '#src/lib/backend/link.ts';

/** The backend's list of who is in the room. While it can't be had, the last one holds. */
export const watchLiveOf =
  (answers: Pick<typeof live, 'query'>): RosterSource =>
  ({ channelId, serverId }, listen) => {
    const query = answers.query('voice.sfuTracks', { channelId, serverId });
    const look = () => {
      const { status, data, error, fetching } = query.getSnapshot();
      // An answer from an earlier call lists people who have left since.
      if (fetching) return;
      if (status === 'ready' && data) listen(data);
      else if (error instanceof RpcError && error.status === 404) listen(undefined);
    };
    const release = query.subscribe(look);
    look();
    return release;
  };

export const watchLive = watchLiveOf(live);
