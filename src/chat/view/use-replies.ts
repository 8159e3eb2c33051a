import { useMemo, useRef } from 'react';
import { replyPending } from '#src/chat/lines/rows.ts';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { sameUpTo } from '#storybook/src/lib/same-up-to.ts';

/** What bots have written, which is another list only once one of them says something else. */
export function useReplies(lines: readonly ChatLine[]) {
  const last = useRef({ lines: NO_LINES, replies: NO_LINES });
  return useMemo(() => {
    const { lines: before, replies } = last.current;
    const same = sameUpTo(before, lines);
    const isOther = [...before.slice(same), ...lines.slice(same)].some(({ reply }) => reply);
    last.current = { lines, replies: isOther ? lines.filter(({ reply }) => reply) : replies };
    return last.current.replies;
  }, [lines]);
}

const NO_LINES: readonly ChatLine[] = [];

/** Bots that have only begun: they stand among those who type. */
export function thinking(replies: readonly ChatLine[]): MemberLook[] {
  const bots = new Map<string, MemberLook>();
  for (const line of replies) if (replyPending(line)) bots.set(line.authorId, line.author);
  return [...bots.values()];
}
