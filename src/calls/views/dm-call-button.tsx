/*
 * Draws the call button of an open direct conversation and starts or joins its call on a press.
 * The outer component decides from the workspace place whether there is a button at all; the inner
 * one, mounted just for a callable conversation, holds the hooks that follow the call.
 */
import { voice } from '#src/calls/controller/voice.ts';
import { dmTarget } from '#src/calls/controller/voice-view.ts';
import { useIsIn } from '#src/calls/views/use-roster.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import type { ChannelButton } from '#src/workspace/regions.ts';
import { CallButton } from '#storybook/src/components/app/call/call-button.tsx';

/** Calls the people of the open conversation. Bots have no voice. */
export const DmCallButton: ChannelButton = ({ channel }) => {
  const isCallable = usePlace(({ dm }) => dm?.id === channel._id && !dm.bot);
  return isCallable ? <Calls dmId={channel._id} name={channel.name} /> : null;
};

function Calls({ dmId, name }: { dmId: string; name: string }) {
  const isIn = useIsIn(dmId);
  const me = usePlace((place) => place.me?.id);
  // The person's own peer doesn't count, so a call in which they are alone, say from another
  // window, shows as idle rather than going.
  const { data: going = false } = useQuery(
    'voice.dm',
    { dmId },
    { pick: ({ peers }) => peers.some(({ id }) => id !== me) },
  );
  return (
    <CallButton
      state={isIn ? 'in' : going ? 'going' : 'idle'}
      name={name}
      onClick={() => {
        // Read at the press rather than at render; with no conversation open by then, nothing is
        // called.
        const { dm } = getPlace();
        if (!dm) return;
        const target = dmTarget(dmId, name, !dm.group);
        void voice.call(target, { id: dm.user.id, name }, { going });
      }}
    />
  );
}
