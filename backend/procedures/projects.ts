import { procedure } from '#backend/procedures/declare.ts';
import { nothing } from '#backend/procedures/inputs.ts';

export const projects = {
  /** Everything the person is addressed as when a project waits for somebody. */
  audiences: procedure(nothing).answers<string[]>(),
};
