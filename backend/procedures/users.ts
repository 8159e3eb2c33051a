import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { BlockedPerson, OwnRecord } from '#backend/records/person.ts';

export const users = {
  /** `typed` is the name as it was written at sign-up, with its capitals and blanks. */
  current: procedure(
    z.object({ typed: z.string().max(64).optional() }).optional(),
  ).answers<OwnRecord>(),

  /** Changes what is given. */
  setProfile: procedure(
    z.object({
      /** Empty for none. */
      display: z.string().trim().max(32).optional(),
      status: z.enum(['online', 'idle', 'dnd', 'invisible']).optional(),
      custom: z.string().trim().max(128).optional(),
      /** When the custom status ends, in epoch milliseconds; null for never. */
      clearAt: z.number().nullable().optional(),
      /** The key of an upload; null for no picture. */
      avatar: id.nullable().optional(),
      dmPublic: z.boolean().optional(),
    }),
  ).answers<void>(),

  block: procedure(z.object({ userId: id })).answers<void>(),
  unblock: procedure(z.object({ userId: id })).answers<void>(),
  blocked: procedure(nothing).answers<BlockedPerson[]>(),
};
