/** Marks of what is new. Each view takes its own from the one summary, and is drawn for nothing else. */
import type { UnreadSummary } from '#backend/records/unread.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';

export const useUnread = <Part>(pick: (summary: UnreadSummary) => Part): Part | undefined =>
  useQuery('unread.list', undefined, { pick }).data;

export const useUnreadChannel = (id: string) =>
  !!useUnread(({ channels }) => channels.includes(id));

/** A server's id, or "dm:" and a conversation's. */
export const useUnreadRoom = (room: string) => !!useUnread(({ rooms }) => rooms.includes(room));
