import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import type { ActivityReport } from '#backend/records/bot-activity.ts';

export const debug = {
  /** What bots have done lately, as far as the person can read it. The newest comes first. */
  activity: procedure(
    z.object({ limit: z.number().int().min(1).max(1_000) }),
  ).answers<ActivityReport>(),
};
