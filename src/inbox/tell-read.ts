import { useEffect } from 'react';
import type { UnreadSummary } from '#backend/records/unread.ts';
import { desktop } from '#src/desktop.tsx';
import { live } from '#src/lib/backend/link.ts';

/**
 * The shell counts what is unread by itself, and asks for it only now and then. What was read just now,
 * here or on another device, would stay on its badge for that long.
 */
export function TellRead() {
  useEffect(() => {
    const query = live.query('unread.list');
    let known = query.getSnapshot().data;
    return query.subscribe(() => {
      const before = known;
      known = query.getSnapshot().data;
      if (before && known && isLess(before, known)) desktop()?.tellRead();
    });
  }, []);
  return null;
}

const isLess = (before: UnreadSummary, now: UnreadSummary) =>
  before.rooms.some((room) => !now.rooms.includes(room)) ||
  before.mentions.some((room) => !now.mentions.includes(room));
