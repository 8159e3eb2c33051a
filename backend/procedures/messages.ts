import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import {
  fileName,
  forumTag,
  id,
  MAX_FILES,
  messageText,
  placeName,
} from '#backend/procedures/inputs.ts';
import type { MessagePage } from '#backend/records/message.ts';
import type { Typer } from '#backend/records/typer.ts';

const side = z.number().int().positive().max(100_000).optional();

export const messages = {
  /**
   * The newest `limit` messages; with `since`, the newest `limit` up to that time and the `newer`
   * ones that follow. Null for a channel that the person can't see.
   */
  list: procedure(
    z.object({
      channelId: id,
      limit: z.number().int().nonnegative().max(100_000),
      since: z.number().optional(),
      newer: z.number().int().nonnegative().max(100_000).optional(),
    }),
  ).answers<MessagePage | null>(),

  /** Answers the message's id. The same `key` never makes a second message. */
  send: procedure(
    z.object({
      channelId: id,
      text: messageText,
      key: id.optional(),
      replyTo: id.optional(),
      files: z
        .array(z.object({ key: id, name: fileName, width: side, height: side }))
        .max(MAX_FILES)
        .optional(),
      /** Makes the message a forum's new post. */
      post: z
        .object({
          title: placeName,
          tags: z.array(forumTag).max(5),
        })
        .optional(),
    }),
  ).answers<string>(),

  /** Answers the message's id. */
  poll: procedure(
    z.object({
      channelId: id,
      question: z.string().trim().min(1).max(300),
      answers: z.array(z.string().trim().min(1).max(80)).min(2).max(10),
      /** Several answers may be picked. */
      multi: z.boolean(),
    }),
  ).answers<string>(),

  /** Picks an answer by its index, or takes that back. */
  vote: procedure(z.object({ id, answer: z.number().int().nonnegative().max(9) })).answers<void>(),

  /** Ends one's own poll. */
  closePoll: procedure(z.object({ id })).answers<void>(),

  /** Copies a message into a channel, thread or conversation. */
  forward: procedure(z.object({ id, to: id })).answers<void>(),

  edit: procedure(z.object({ id, text: messageText })).answers<void>(),

  remove: procedure(z.object({ id })).answers<void>(),

  /** Brings a removed message back; without an `id` in the answer it was too late. */
  restore: procedure(z.object({ id })).answers<{ id?: string }>(),

  /** Adds the person's reaction, or takes it back. */
  react: procedure(z.object({ id, emoji: z.string().min(1).max(64) })).answers<void>(),

  /** Tells that the person is writing; it wears off by itself. */
  typing: procedure(z.object({ channelId: id })).answers<void>(),

  typers: procedure(z.object({ channelId: id })).answers<Typer[]>(),
};
