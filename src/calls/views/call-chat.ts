/** Whether a conversation stands beside its call, and what goes when another place opens. */
import { useSyncExternalStore } from 'react';
import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { onPlaceOpened, openPlace } from '#src/workspace/open-place.ts';
import { getPlace, watchPlace } from '#src/workspace/place.ts';

const watchers = createWatchers();
let isWanted = false;

function set(next: boolean) {
  isWanted = next;
  watchers.notify();
}

export const useCallChat = () => useSyncExternalStore(watchers.add, () => isWanted);

export const closeCallChat = () => set(false);

export function openCallChat() {
  const { target } = voice.get();
  if (!target?.dm) return;
  set(true);
  openPlace({ room: `dm:${target.channelId}` });
}

/** A call or somebody's screen covers the chat: whoever goes to another place wants to see that. */
export function uncoverPlaces(): Release {
  const releases = createReleases();
  function uncover(channelId: string | undefined) {
    const { target, watching } = voice.get();
    const isBeside = isWanted && target?.dm && !watching && target.channelId === channelId;
    if (!isBeside) voice.stopWatching();
  }
  // Whoever signs in next has opened no chat.
  releases.add(closeCallChat);
  let last = getPlace();
  releases.add(onPlaceOpened(({ channelId }) => uncover(channelId)));
  releases.add(
    watchPlace(() => {
      const { sid, cid } = getPlace();
      if (sid !== last.sid || cid !== last.cid) uncover(cid);
      last = getPlace();
    }),
  );
  return releases.release;
}
