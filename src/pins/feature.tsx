/*
 * Puts a pins button into the channel header, with its open state taken from `useHeaderPanel` and
 * a chosen message opened by `jumpToPin`.
 */
import { jumpToPin } from '#src/pins/jump-to-pin.ts';
import { PinsButton } from '#src/pins/pins-button.tsx';
import { useHeaderPanel } from '#src/workspace/header-panel.ts';
import type { ChannelButton, Feature } from '#src/workspace/regions.ts';

const HeaderPins: ChannelButton = ({ channel }) => {
  const panel = useHeaderPanel('pins', channel._id);
  // Forums get no button; the test comes after the hook, which must run on every render.
  if (channel.type === 'forum') return null;
  return <PinsButton channelId={channel._id} {...panel} onJump={jumpToPin} />;
};

export const pins: Feature = { channelHeader: { pins: HeaderPins } };
