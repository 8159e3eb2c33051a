/** The thread that is open beside the conversation. */
import { panePropsOf, partsOf } from '#src/channels/pane-parts.ts';
import { ThreadPanel } from '#src/threads/thread-panel.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import type { SidePanel } from '#src/workspace/regions.ts';
import { belongs, setSidePanel, useSidePanel } from '#src/workspace/side-panel.ts';

/**
 * Gives the side panel's content only when it is a thread and belongs to the current place;
 * otherwise undefined. useOpen and View both ask here, so they agree on whether a thread is open.
 */
function useOpenThread() {
  const panel = useSidePanel();
  const here = usePlace((place) => belongs(panel, place));
  return here && panel?.kind === 'thread' ? panel : undefined;
}

export const openThread: SidePanel = {
  useOpen: () => !!useOpenThread(),
  View: function OpenThread() {
    const thread = useOpenThread();
    const parts = usePlace(partsOf);
    const { openRoom: room } = getPlace();
    // The place may not know the person or the room yet; nothing is drawn until it does.
    if (!thread || !parts.me || room === undefined) return null;
    const { channelId, threadId, focus } = thread;
    // The key mounts a new panel for another thread, so the open pins and the remembered focus
    // don't carry over.
    return (
      <ThreadPanel
        key={threadId}
        me={parts.me}
        room={room}
        threadId={threadId}
        focus={focus}
        paneProps={(shown) => panePropsOf(parts, shown)}
        onClose={() => setSidePanel(undefined)}
        onJump={({ id, created_at: at }) => openPlace({ room, channelId, message: { id, at } })}
      />
    );
  },
};
