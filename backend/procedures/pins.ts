import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';

export const pins = {
  pin: procedure(z.object({ id })).answers<void>(),
  unpin: procedure(z.object({ id })).answers<void>(),
};
