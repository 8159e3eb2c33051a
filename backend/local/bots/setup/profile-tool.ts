/** How Setup makes a bot out of a talk, where a model reads along. */
import { z } from 'zod';
import { changeBot } from '#backend/local/bots/setup/change-bot.ts';
import { type Draft, readWish } from '#backend/local/bots/setup/read-words.ts';
import {
  complete,
  draftOf,
  lastDraft,
  proposedProfile,
  savedProfile,
} from '#backend/local/bots/setup/set-up-bots.ts';
import { SETUP } from '#backend/local/bots/setup/setup-bot.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import { plainWords } from '#backend/local/replies/plain-words.ts';
import { botTool } from '#backend/local/replies/tool.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import { BOT_FACES } from '#common/bot-faces.ts';

/**
 * Lies beneath every draft, so that each field is a string even before anything was talked about.
 */
const EMPTY: Draft = { name: '', job: '', tone: '', face: '' };

export const profileTool = {
  profile: botTool({
    text: 'Shows the bot as a card, with what you give here changed. Below it the person can have it made, try it or change it.',
    input: z.object({
      name: z.string().trim().min(1).max(40).optional().describe('One word, or two'),
      job: plainWords.max(4_000).optional().describe('All that it is to do'),
      tone: z.string().trim().max(1_000).optional().describe('How it writes'),
      face: z.enum(BOT_FACES).optional(),
    }),
    isQuiet: true,
    // Shows or saves the bot with the given fields changed. `subjectOf` decides which: a bot that
    // exists is changed at once, any other is only proposed on the card.
    run(given, at) {
      const call: Call = { ...at.backend, me: at.asker };
      const { setup, bot } = subjectOf(at);
      // The later one wins. With "Otis" in the draft and only a tone given, the name stays "Otis"
      // and the tone is new.
      const draft = { ...EMPTY, ...draftAt(at), ...given };
      const place = requirePlace(call.tables, call.me, setup.channel_id);
      if (!bot) complete(call, place.room, draft);
      const profile = bot
        ? savedProfile(call, changeBot(call, bot, draft))
        : proposedProfile(call, setup.channel_id, draft);
      const { parts } = at.reply.read();
      // A reply holds one card: a second call puts the new one where the first stood.
      const shown = parts.findIndex(({ type }) => type === 'profile');
      if (shown < 0) at.reply.add(profile);
      else at.reply.put(shown, profile);
      return `${bot ? 'Saved' : 'It shows'}: ${JSON.stringify(profile)}`;
    },
  }),
};

/** What the buttons of card and draft say is for the script: it does just that. */
export const isForScript = ({ bot, text }: Pick<Asked, 'bot' | 'text'>): boolean => {
  // In the chats of other bots such words have no special meaning.
  if (bot.id !== SETUP) return false;
  const { act, draft } = readWish(text);
  // A saved draft counts even with nothing written after it, and "make it" counts without a draft.
  return act !== undefined || draft !== undefined;
};

/** The bot as it was talked about, or as it is. */
export function draftAt(asked: Asked): Draft | undefined {
  const { bot } = subjectOf(asked);
  return bot ? draftOf(bot) : lastDraft(asked);
}

function subjectOf({ backend: { tables }, placeId }: Asked) {
  const setup = tables.conversations.get(placeId)?.setup;
  // Only a chat that was opened for setting up a bot has a `setup`; anywhere else this ends before
  // a draft is read.
  if (!setup) throw notFound('chat');
  const bot = tables.bots.get(setup.bot_id ?? '');
  // A bot without a room counts as none, so `draftAt` falls back on the last draft and `run`
  // proposes instead of saving.
  return { setup, bot: bot?.room ? bot : undefined };
}
