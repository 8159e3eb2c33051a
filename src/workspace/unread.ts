/** Marks of what is new. Each view takes its own from the one summary, and is drawn for nothing else. */
import type { UnreadSummary } from '#backend/records/unread.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlaceCovered } from '#src/workspace/frame/covered.ts';

export const useUnread = <Part>(pick: (summary: UnreadSummary) => Part): Part | undefined =>
  useQuery('unread.list', undefined, { pick }).data;

type Marked = { id: string; open: boolean };

/** What is open is read as it comes, and has no mark, unless something such as a call lies over it. */
function useMark(open: boolean, pick: (summary: UnreadSummary) => boolean) {
  const covered = usePlaceCovered();
  // Nobody need be drawn for what they have read.
  return !!useUnread((summary) => (!open || covered) && pick(summary));
}

export const useUnreadChannel = ({ id, open }: Marked) =>
  useMark(open, ({ channels }) => channels.includes(id));

export const useUnreadConversation = ({ id, open }: Marked) =>
  useMark(open, ({ rooms }) => rooms.includes(`dm:${id}`));

export const useUnreadServer = ({ id, open }: Marked) =>
  !!useUnread(({ rooms }) => !open && rooms.includes(id));
