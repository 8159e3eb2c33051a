/*
 * Turns an open forum channel into the tags, active post and handlers that its pane needs. The
 * active post is read from the side panel, and opening a post changes the place, so the two meet
 * through the workspace and not through state kept here.
 */
import type { ChannelPaneProps } from '#src/chat/panes/channel-pane.tsx';
import { StartPost } from '#src/chat/panes/forum-dialogs.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import type { OpenChannel } from '#src/workspace/place-store.ts';
import { useSidePanel } from '#src/workspace/side-panel.ts';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';

/** What a forum's pane needs in place of a conversation; nothing for any other channel. */
export function useForum(
  { _id: channelId, server_id: room, type, tags = [] }: OpenChannel,
  timeout: number | null | undefined,
): ChannelPaneProps['forum'] {
  // Both hooks come before the check of the type, since React needs them in the same order on each
  // render.
  const panel = useSidePanel();
  const muted = useDeadline(timeout);
  if (type !== 'forum') return;
  // A thread of another channel may be open beside this forum; it must not mark a post here.
  const isOpen = panel?.kind === 'thread' && panel.channelId === channelId;
  return {
    tags,
    activeId: isOpen ? panel.threadId : undefined,
    onOpen: (thread) => openPlace({ room, channelId, thread }, { write: true }),
    onNewPost: muted ? undefined : () => openDialog(StartPost, { channelId }),
  };
}
