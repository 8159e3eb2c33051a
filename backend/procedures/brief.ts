import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, messageText } from '#backend/procedures/inputs.ts';

export const brief = {
  /** Carries out a "/brief" text; answers the brief as markdown. */
  command: procedure(z.object({ channelId: id, text: messageText })).answers<string>(),
};
