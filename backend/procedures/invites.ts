import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { ServerInvite } from '#backend/records/server.ts';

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

  /** Those that still let people in. */
  list: procedure(z.object({ serverId: id })).answers<ServerInvite[]>(),

  /** Without a code, all of them. */
  revoke: procedure(z.object({ serverId: id, code: id.optional() })).answers<void>(),

  /** Lets nobody new in for so long; null until that is taken back, 0 to take it back. */
  pauseJoins: procedure(
    z.object({ serverId: id, hours: z.number().nonnegative().max(8_760).nullable() }),
  ).answers<void>(),
};
