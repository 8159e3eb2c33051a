import type { BotRow } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** The bot with which people make others. It lives nowhere, and nobody else can call it. */
export const SETUP = 'setup';

/** It is made with the first talk that somebody begins with it. */
export function ensureSetup({ bots }: Tables): BotRow {
  const known = bots.get(SETUP);
  if (known) return known;
  const bot: BotRow = {
    id: SETUP,
    name: 'Setup',
    prompt: 'Makes other bots.',
    room: SETUP,
    channel_id: SETUP,
    by_id: '',
    by: 'Plenora',
    paused: false,
  };
  bots.set(SETUP, bot);
  return bot;
}
