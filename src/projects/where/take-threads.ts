/*
 * Moves a thread from the side panel into the chat of the open project, on mount and whenever the
 * side panel or the place changes, and draws nothing itself.
 */
import { useEffect } from 'react';
import { createReleases } from '#common/releases.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { openChat } from '#src/projects/where/where.ts';
import { getPlace, watchPlace } from '#src/workspace/place.ts';
import { setSidePanel, sidePanel, watchSidePanel } from '#src/workspace/side-panel.ts';

/** A thread that is opened in a project stands in the project's panel, not beside it. */
export function TakeThreads() {
  useEffect(() => {
    function take() {
      const panel = sidePanel();
      const { channel } = getPlace();
      if (panel?.kind !== 'thread' || !channel?.bot_project || panel.channelId !== channel._id) {
        return;
      }
      // Once this is emptied, a later take finds no thread and returns; otherwise every change of
      // place would lead back to this chat.
      setSidePanel(undefined);
      moveIn(channel._id, (where) => openChat(where, panel.threadId, panel.focus));
    }
    const releases = createReleases();
    releases.add(watchSidePanel(take));
    releases.add(watchPlace(take));
    take();
    return releases.release;
  }, []);
  return null;
}
