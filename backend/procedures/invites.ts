import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';

export const invites = {
  /** Answers the code that follows "/i/" in the link. */
  create: procedure(
    z.object({
      serverId: id,
      hours: z.number().positive().max(8_760).nullable().optional(),
      maxUses: z.number().int().positive().max(1_000).nullable().optional(),
    }),
  ).answers<string>(),

  /** Null for an invite that doesn't work. */
  preview: procedure(z.object({ code: id })).answers<{
    serverId: string;
    name: string;
    inviter: string;
    members: number;
    icon: string | null;
  } | null>(),

  join: procedure(z.object({ code: id, acceptRules: z.boolean().optional() })).answers<{
    serverId: string;
  }>(),
};
