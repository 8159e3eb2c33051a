/** Bots behind links: each as it was when it was shared, without what it remembers. */
import { randomBytes } from 'node:crypto';
import { routinesOf } from '#backend/local/bot-things/routines.ts';
import type { SharedRow } from '#backend/local/bots/tables.ts';
import { attachedTo } from '#backend/local/environments/environments.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** The link's code. As long as the bot stays as it is, it keeps the one it has. */
export function shareBot({ tables, me }: Call, bot: BotRow): string {
  const { id: bot_id, name, face, personality, prompt, mode } = bot;
  const copy = {
    name,
    face,
    personality,
    prompt,
    mode,
    models: tables.botModels.get(bot_id),
    routines: routinesOf(tables, bot_id, [me._id]).map(({ time, text }) => ({ time, text })),
    connectors: attachedTo(tables, `user:${bot_id}`)?.connectors,
  };
  const held = tables.sharedBots.find(
    (shared) =>
      shared.bot_id === bot_id &&
      shared.by_id === me._id &&
      JSON.stringify(shared.copy) === JSON.stringify(copy),
  );
  if (held) return held.code;
  const code = randomBytes(9).toString('base64url');
  tables.sharedBots.set(code, { code, bot_id, by_id: me._id, copy, invited: [] });
  return code;
}

/** Links go with their bot, and with whoever shared it. */
export function dropShared(tables: Tables, goneId: string) {
  for (const { code, bot_id, by_id } of tables.sharedBots.values()) {
    if (bot_id === goneId || by_id === goneId) tables.sharedBots.delete(code);
  }
}

export const hasOwnRouting = ({ copy: { models } }: SharedRow): boolean =>
  models?.model === undefined && models?.preset === 'custom';
