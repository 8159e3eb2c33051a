/*
 * Puts a channel's threads behind a button whose popover the parent opens and closes, as no open
 * state is kept here. The records come from the `threads.list` query for that channel, are turned
 * into panel rows, and the id of a chosen row goes up through `onOpen` before the popover is told
 * to close.
 */
import { MessagesSquare } from 'lucide-react';
import type { ThreadRecord } from '#backend/records/thread.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { isPrivatePlace } from '#src/workspace/place-store.ts';
import { ChannelPanelPopover } from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import {
  type ThreadRow,
  ThreadsPanel,
} from '#storybook/src/components/app/panels/threads-panel.tsx';

type ThreadsProps = { channelId: string; onOpen: (threadId: string) => void };
type ThreadsButtonProps = ThreadsProps & { open: boolean; onOpenChange: (open: boolean) => void };

export const ThreadsButton = ({ channelId, open, onOpenChange, onOpen }: ThreadsButtonProps) => (
  <ChannelPanelPopover
    icon={MessagesSquare}
    label="Threads"
    open={open}
    onOpenChange={onOpenChange}
  >
    <Threads
      channelId={channelId}
      onOpen={(threadId) => {
        onOpen(threadId);
        onOpenChange(false);
      }}
    />
  </ChannelPanelPopover>
);

function Threads({ channelId, onOpen }: ThreadsProps) {
  const { data: threads } = useQuery('threads.list', { channelId });
  const isPrivate = usePlace(isPrivatePlace);
  return (
    <div data-agent-hidden={isPrivate ? '' : undefined} className="contents">
      <ThreadsPanel threads={threads?.map(rowOf)} onOpen={onOpen} />
    </div>
  );
}

/**
 * A thread without a `last_at` is dated by its creation, and one without a `starter` gets no name.
 */
const rowOf = ({ last_at, created_at, starter, ...thread }: ThreadRecord): ThreadRow => ({
  ...thread,
  at: last_at ?? created_at,
  starter: starter?.author_name,
});
