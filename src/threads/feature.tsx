/*
 * Plugs threads into the workspace: a side panel, a background component that follows the address,
 * and a header button. The button's choice goes through openPlace, and the side panel then shows
 * the thread.
 */
import { openThread } from '#src/threads/open-thread.tsx';
import { ThreadLink } from '#src/threads/thread-link.ts';
import { ThreadsButton } from '#src/threads/threads-button.tsx';
import { useHeaderPanel } from '#src/workspace/header-panel.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { ChannelButton, Feature } from '#src/workspace/regions.ts';

const HeaderThreads: ChannelButton = ({ channel }) => {
  // Called before the forum check, since React needs the same hooks on each render.
  const panel = useHeaderPanel('threads', channel._id);
  if (channel.type === 'forum') return null;
  return (
    <ThreadsButton
      channelId={channel._id}
      {...panel}
      onOpen={(thread) => {
        // Read at the click, so the room is the one open then.
        const { openRoom: room } = getPlace();
        if (room === undefined) return;
        openPlace({ room, channelId: channel._id, thread }, { write: true });
      }}
    />
  );
};

export const threads: Feature = {
  sidePanels: { thread: openThread },
  background: { threads: ThreadLink },
  channelHeader: { threads: HeaderThreads },
};
