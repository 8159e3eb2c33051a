import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import type { NotifyPrefs } from '#backend/records/notify.ts';

/** Each of them is about a server, channel, thread or conversation. */
export const notifications = {
  prefs: procedure(nothing).answers<NotifyPrefs>(),

  /** Null mutes it until it is turned back on, 0 ends that. */
  mute: procedure(
    z.object({ id, minutes: z.number().int().nonnegative().max(525_600).nullable() }),
  ).answers<void>(),

  setLevel: procedure(z.object({ id, level: z.enum(['all', 'mentions', 'none']) })).answers<void>(),
};
