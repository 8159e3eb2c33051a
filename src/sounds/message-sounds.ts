import { useEffect, useRef } from 'react';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { playCue } from '#src/sounds/play-cue.ts';
import { type Heard, listen } from '#src/sounds/unread-sounds.ts';
import { getPlace } from '#src/workspace/place.ts';

/** While somebody looks at the window. Else the desktop's notices tell them. */
export function MessageSounds() {
  const { data: unread } = useQuery('unread.list');
  const heard = useRef<Heard>(undefined);
  useEffect(() => {
    if (!unread) return;
    const { openRoom, me } = getPlace();
    const now = listen(heard.current, unread, { openRoom, myName: me?.name ?? '' });
    heard.current = now.heard;
    if (now.cue && !unread.dnd && document.hasFocus()) playCue(now.cue);
  }, [unread]);
  return null;
}
