import { useEffect, useRef } from 'react';
import { isActive } from '#src/chat/view/message-menu.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import { announce } from '#weftkit/core/foundation/focus/announce.ts';

/** Tells screen readers when a bot is done: its reply isn't read out while it grows. */
export function useFinishedReplies(replies: readonly ChatLine[]) {
  const working = useRef<ReadonlySet<string>>(new Set());
  useEffect(() => {
    for (const line of replies) {
      if (!working.current.has(line.id) || isActive(line)) continue;
      const { author, reply } = line;
      announce(`${author.name} ${reply?.status === 'error' ? "couldn't finish" : 'replied'}`);
    }
    working.current = new Set(replies.filter(isActive).map(({ id }) => id));
  }, [replies]);
}
