/** Marks of what is new. Each view takes its own from the one summary, and is drawn for nothing else. */
import type { UnreadSummary } from '#backend/records/unread.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';

export const useUnread = <Part>(pick: (summary: UnreadSummary) => Part): Part | undefined =>
  useQuery('unread.list', undefined, { pick }).data;

/** What is open is read as it comes, and has no mark: nobody need be drawn for that. */
type Marked = { id: string; open: boolean };

export const useUnreadChannel = ({ id, open }: Marked) =>
  !!useUnread(({ channels }) => !open && channels.includes(id));

/** Of a server by its id, or of "dm:" and a conversation's. */
export const useUnreadRoom = ({ id, open }: Marked) =>
  !!useUnread(({ rooms }) => !open && rooms.includes(id));
