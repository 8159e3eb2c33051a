import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, mark, placeName } from '#backend/procedures/inputs.ts';
import type { ForumPage, ThreadDetail, ThreadRecord } from '#backend/records/thread.ts';

export const threads = {
  /** Starts one at a message, or finds the one that is there. Answers its id. */
  create: procedure(z.object({ messageId: id })).answers<string>(),

  /** The threads of a channel or conversation, archived ones last. */
  list: procedure(z.object({ channelId: id })).answers<ThreadRecord[]>(),

  /** The newest `limit` posts of a forum that have one of the tags; all of them without tags. */
  forum: procedure(
    z.object({
      channelId: id,
      tags: z.array(z.string().max(20)).max(20),
      limit: z.number().int().positive().max(10_000),
    }),
  ).answers<ForumPage>(),

  /** Null for a thread that is gone or that the person can't see. */
  get: procedure(z.object({ threadId: id })).answers<ThreadDetail | null>(),

  archive: procedure(z.object({ threadId: id, archived: z.boolean() })).answers<void>(),
  setMark: procedure(z.object({ threadId: id, ...mark })).answers<void>(),
  rename: procedure(z.object({ threadId: id, name: placeName })).answers<void>(),
  /** To the top of its project's threads, for everybody. */
  pin: procedure(z.object({ threadId: id, pinned: z.boolean() })).answers<void>(),
  markUnread: procedure(z.object({ threadId: id })).answers<void>(),
  /** Into a project of the same server; null puts it back into its channel. */
  move: procedure(z.object({ threadId: id, groupId: id.nullable() })).answers<void>(),
};
