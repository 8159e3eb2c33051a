import type { MessageRecord } from '#backend/records/message.ts';
import { PinsButton } from '#src/pins/pins-button.tsx';
import { useHeaderPanel } from '#src/workspace/header-panel.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { ChannelButton, Feature } from '#src/workspace/regions.ts';

const HeaderPins: ChannelButton = ({ channel }) => {
  const panel = useHeaderPanel('pins', channel._id);
  if (channel.type === 'forum') return null;
  return <PinsButton channelId={channel._id} {...panel} onJump={jumpTo} />;
};

function jumpTo({ channel_id, id, created_at }: MessageRecord) {
  const { openRoom: room } = getPlace();
  if (room !== undefined) {
    openPlace({ room, channelId: channel_id, message: { id, at: created_at } });
  }
}

export const pins: Feature = { channelHeader: { pins: HeaderPins } };
