import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';

export const channels = {
  /** Answers the new channel's id. */
  create: procedure(
    z.object({
      serverId: id,
      name: z.string().trim().min(1).max(100),
      type: z.enum(['text', 'voice', 'forum']),
    }),
  ).answers<string>(),
};
