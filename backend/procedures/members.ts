import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { BanRecord } from '#backend/records/server.ts';

const member = { serverId: id, memberId: id };

export const members = {
  setRole: procedure(
    z.object({ ...member, role: z.enum(['admin', 'moderator', 'billing_admin']), on: z.boolean() }),
  ).answers<void>(),

  /** Keeps a member from writing for so long; 0 lets them write again. */
  timeout: procedure(
    z.object({ ...member, minutes: z.number().int().nonnegative().max(40_320) }),
  ).answers<void>(),

  /** Whoever names themselves leaves. */
  remove: procedure(z.object(member)).answers<void>(),

  ban: procedure(
    z.object({ ...member, reason: z.string().trim().max(300).optional() }),
  ).answers<void>(),

  unban: procedure(z.object(member)).answers<void>(),
  bans: procedure(z.object({ serverId: id })).answers<BanRecord[]>(),
};
