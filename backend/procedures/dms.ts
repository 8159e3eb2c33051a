import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { DmRecord } from '#backend/records/dm.ts';

export const dms = {
  list: procedure(nothing).answers<DmRecord[]>(),

  /** Answers the conversation's id, which is also its channel's. */
  open: procedure(z.object({ userId: id })).answers<string>(),
};
