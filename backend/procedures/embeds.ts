import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';

export const embeds = {
  /** Takes all link previews off one's own message. */
  remove: procedure(z.object({ id })).answers<void>(),
};
