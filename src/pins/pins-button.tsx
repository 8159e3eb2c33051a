/*
 * Shows the messages pinned in one place, in a popover behind a button or as the bare `Pins` list
 * inside another container. `Pins` loads them, turns them into cards, and hands a chosen one on as
 * its full record. Closing after a jump is left to whoever holds the list.
 */
import { Pin } from 'lucide-react';
import type { MessageRecord } from '#backend/records/message.ts';
import { useAuthor } from '#src/chat/lines/people.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { useNetwork } from '#src/lib/live-guard/use-network.ts';
import { cardProps } from '#src/search/card-props.ts';
import { ChannelPanelPopover } from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import { PinsPanel } from '#storybook/src/components/app/panels/pins-panel.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

type PinsProps = {
  /** A channel, conversation or thread. */
  channelId: string;
  onJump: (message: MessageRecord) => void;
};

type PinsButtonProps = PinsProps & { open: boolean; onOpenChange: (open: boolean) => void };

export const PinsButton = ({ channelId, open, onOpenChange, onJump }: PinsButtonProps) => (
  <ChannelPanelPopover icon={Pin} label="Pinned messages" open={open} onOpenChange={onOpenChange}>
    <Pins
      channelId={channelId}
      onJump={(message) => {
        onJump(message);
        onOpenChange(false);
      }}
    />
  </ChannelPanelPopover>
);

export function Pins({ channelId, onJump }: PinsProps) {
  const pins = useQuery('pins.list', { channelId });
  const retry = useRetry(pins);
  const authorOf = useAuthor();
  const online = useNetwork();
  // Before the query answers, `messages` is undefined rather than empty, and `canPin` is false.
  const { messages, canPin = false } = pins.data ?? {};

  return (
    <PinsPanel
      {...retry}
      pins={messages?.map((message) => ({ id: message.id, ...cardProps(message, authorOf) }))}
      canPin={canPin}
      offline={!online}
      onJump={(id) => {
        // The panel gives back only an id, but a jump needs the message's channel and time too. An
        // id that has left the list meanwhile is ignored.
        const message = messages?.find((each) => each.id === id);
        if (message) onJump(message);
      }}
      onUnpin={unpin}
    />
  );
}

async function unpin(id: string) {
  // The toast appears only after the unpinning succeeded; its Undo pins the same message again.
  if (!(await succeeds(rpc.pins.unpin({ id })))) return;
  toast('Message unpinned', {
    action: { label: 'Undo', onClick: () => succeeds(rpc.pins.pin({ id })) },
  });
}
