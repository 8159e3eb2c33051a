import { z } from 'zod';

const message = { id: z.string(), at: z.number() };

const file = z.object({
  /** Where it is stored, and its name. */
  key: z.string(),
  name: z.string(),
  type: z.string(),
  size: z.number(),
  width: z.number().optional(),
  height: z.number().optional(),
});

/** A plain message that nobody knows to be stored. */
const send = z.object({
  /** Goes with every try, so that the backend stores the message once. */
  key: z.string(),
  text: z.string(),
  replyTo: z.string().optional(),
  at: z.number(),
  /** The newest message that the person saw while writing; absent when they didn't see the newest. */
  after: z.number().optional(),
  /** Why the backend didn't take it. */
  refused: z.string().optional(),
});

/** As its form holds it: `next` is the key of the next row. */
const poll = z.object({
  question: z.string(),
  rows: z.array(z.object({ key: z.number(), text: z.string() })).readonly(),
  multi: z.boolean(),
  next: z.number(),
});

/** What another version of the program has kept in its own way costs nothing else. */
const part = <Schema extends z.ZodType>(schema: Schema) => schema.optional().catch(undefined);

/** What somebody has begun in a channel, besides the draft of its next message. */
export const unsent = z.object({
  replyTo: part(z.object({ ...message, name: z.string() })),
  /** A message that is being corrected; without words there is nothing changed yet. */
  edit: part(z.object({ ...message, words: z.string().optional() })),
  files: part(z.array(file)),
  /** In a forum, that of the next post. */
  title: part(z.string()),
  poll: part(poll),
  sends: part(z.array(send)),
  /** One that is on its way. */
  command: part(z.string()),
  /** The last message that had no row of its own, and nobody knows to be stored: `of` is all that it is. */
  attempt: part(z.object({ of: z.string(), key: z.string(), at: z.number() })),
});

export type Unsent = z.output<typeof unsent>;
export type UnsentFile = z.output<typeof file>;
export type UnsentMessage = z.output<typeof send>;
