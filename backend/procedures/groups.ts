import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';

/** The bots of a project as a whole. */
export const groups = {
  setPaused: procedure(z.object({ groupId: id, paused: z.boolean() })).answers<void>(),
  setArchived: procedure(z.object({ groupId: id, archived: z.boolean() })).answers<void>(),
  restartCoordinator: procedure(z.object({ groupId: id })).answers<void>(),
};
