import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';

/** The person's own, or that of a server's wallet. */
const target = z.object({ walletId: id.optional() });

export const keys = {
  /** Nothing where there is none; the key itself is never told. */
  status: procedure(target.optional()).answers<{ hint: string; at: number } | null>(),

  /** Fails in the provider's words where it refuses the key. */
  set: procedure(
    target.extend({ provider: z.literal('anthropic'), key: z.string().trim().min(1).max(500) }),
  ).answers<void>(),

  clear: procedure(target.optional()).answers<void>(),
};
