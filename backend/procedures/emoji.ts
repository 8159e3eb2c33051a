import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { EmojiRecord } from '#backend/records/emoji.ts';

export const emoji = {
  list: procedure(z.object({ serverId: id })).answers<EmojiRecord[]>(),

  /** `key` is that of an upload. A name that is taken gets a number. */
  create: procedure(
    z.object({ serverId: id, name: z.string().regex(/^[a-z0-9_]{2,32}$/), key: id }),
  ).answers<void>(),

  remove: procedure(z.object({ serverId: id, id })).answers<void>(),
};
