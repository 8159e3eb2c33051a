import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type { EmojiRecord } from '#backend/records/emoji.ts';

export const emoji = {
  list: procedure(z.object({ serverId: id })).answers<EmojiRecord[]>(),
};
