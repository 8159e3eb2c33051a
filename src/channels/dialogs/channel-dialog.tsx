import type { ComponentType } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import { useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';

type ChannelDialogProps = { channel: ChannelRecord; onClose: () => void };

/** A dialog about a channel of the open server. It goes when the channel does. */
export const aboutChannel = (Dialog: ComponentType<ChannelDialogProps>) =>
  function AboutChannel({ channelId, onClose }: { channelId: string; onClose: () => void }) {
    const channel = usePlace(({ server }) => server?.channels.find(({ _id }) => _id === channelId));
    useCloseWithout(channel, onClose);
    return (
      channel && (
        // Whatever is written for a private place is private, and so is what was begun there.
        <div data-agent-secret={channel.private ? '' : undefined} className="contents">
          <Dialog channel={channel} onClose={onClose} />
        </div>
      )
    );
  };

export type Identified = Pick<ChannelRecord, '_id' | 'server_id'>;

/** How the backend is told of a channel. */
export const idsOf = ({ server_id, _id }: Identified) => ({
  serverId: server_id,
  channelId: _id,
});
