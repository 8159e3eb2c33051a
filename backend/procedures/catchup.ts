import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, room } from '#backend/procedures/inputs.ts';
import type { CatchUpAnswer, CatchUpSource } from '#backend/records/catch-up.ts';

export const catchup = {
  /** What the person missed in a channel, with the messages that say so. */
  detailed: procedure(z.object({ channelId: id })).answers<CatchUpAnswer>(),

  /** Where a cited message stands now; null when it is gone. */
  source: procedure(
    z.object({ id, channel_id: id, room, parent_id: id.nullable().optional() }),
  ).answers<(Omit<CatchUpSource, 'handle'> & { created_at: number }) | null>(),
};
