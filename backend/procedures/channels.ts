import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { forumTag, id, mark, placeName } from '#backend/procedures/inputs.ts';

const channel = { serverId: id, channelId: id };
const tags = z.array(forumTag);
const viewers = z.array(id);

export const channels = {
  /** Answers the new channel's id. */
  create: procedure(
    z.object({ serverId: id, name: placeName, type: z.enum(['text', 'voice', 'forum']) }),
  ).answers<string>(),

  rename: procedure(z.object({ ...channel, name: placeName })).answers<void>(),
  setTopic: procedure(
    z.object({ ...channel, topic: z.string().trim().max(1_024) }),
  ).answers<void>(),

  /** An empty name takes it out of its category. */
  setCategory: procedure(
    z.object({ ...channel, category: z.string().trim().max(100) }),
  ).answers<void>(),

  setMark: procedure(z.object({ ...channel, ...mark })).answers<void>(),

  /**
   * What posts of a forum can be tagged with. What others have changed since `before` stays: together
   * they may have made more tags of it than one person may.
   */
  setTags: procedure(
    z.object({ ...channel, tags: tags.max(20), before: tags.optional() }),
  ).answers<void>(),

  /** How long a member waits between two messages; 0 for not at all. */
  setSlowMode: procedure(
    z.object({ ...channel, seconds: z.number().int().nonnegative().max(21_600) }),
  ).answers<void>(),

  /**
   * Who sees it. The owner and admins always do; the others by "user:" or "server:<id>#<role>". What
   * others have changed of the viewers since `before` stays.
   */
  setAccess: procedure(
    z.object({
      ...channel,
      private: z.boolean(),
      viewers: viewers.max(1_000),
      before: viewers.optional(),
    }),
  ).answers<void>(),

  /** Puts channels in this order. What isn't named stays where it is. */
  reorder: procedure(z.object({ serverId: id, ids: z.array(id).max(1_000) })).answers<void>(),

  remove: procedure(z.object(channel)).answers<void>(),
};
