import { useEffect } from 'react';
import type { UnreadSummary } from '#backend/records/unread.ts';
import type { Release } from '#common/releases.ts';
import { live } from '#src/lib/backend/link.ts';
import { playCue } from '#src/sounds/play-cue.ts';
import { type Heard, listen } from '#src/sounds/unread-sounds.ts';
import { getPlace } from '#src/workspace/place.ts';
import { isPageSeen } from '#storybook/src/hooks/use-page-seen.ts';

/** While somebody looks at the window. Else the desktop's notices tell them. */
export function MessageSounds() {
  useEffect(soundMessages, []);
  return null;
}

function soundMessages(): Release {
  const query = live.query('unread.list');
  let known: UnreadSummary | undefined;
  let heard: Heard;
  function hear() {
    const unread = query.getSnapshot().data;
    if (!unread || unread === known) return;
    known = unread;
    const { openRoom, me } = getPlace();
    const now = listen(heard, unread, { openRoom, myName: me?.name ?? '' });
    heard = now.heard;
    if (now.cue && !unread.dnd && isPageSeen()) playCue(now.cue);
  }
  const release = query.subscribe(hear);
  hear();
  return release;
}
