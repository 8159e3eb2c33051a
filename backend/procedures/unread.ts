import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing, room } from '#backend/procedures/inputs.ts';
import type { UnreadNotice, UnreadSummary } from '#backend/records/unread.ts';

export const unread = {
  list: procedure(nothing).answers<UnreadSummary>(),
  notices: procedure(nothing).answers<UnreadNotice[]>(),
  markRead: procedure(z.object({ channelId: id })).answers<void>(),

  /** Everything in a server, or a conversation, with its threads. */
  markRoomRead: procedure(z.object({ room })).answers<void>(),

  /** From this message on. */
  markUnread: procedure(z.object({ messageId: id })).answers<void>(),
};
