import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import type { OwnRecord } from '#backend/records/person.ts';

export const users = {
  /** `typed` is the name as it was written at sign-up, with its capitals and blanks. */
  current: procedure(
    z.object({ typed: z.string().max(64).optional() }).optional(),
  ).answers<OwnRecord>(),
};
