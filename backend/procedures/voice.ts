import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { VoiceRosterEntry } from '#backend/records/voice.ts';

export const voice = {
  /** Who is in each voice channel of a server, by channel id. */
  roster: procedure(z.object({ serverId: id })).answers<Record<string, VoiceRosterEntry[]>>(),
};
