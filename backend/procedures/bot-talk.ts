import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, messageText, nothing } from '#backend/procedures/inputs.ts';
import type { OwnBot, ReachableBot } from '#backend/records/bot.ts';

const bot = z.object({ key: id });

/** Finding bots, and talking with them apart from their channels. */
export const botTalk = {
  /** The bots that the person has made, wherever they are. */
  mine: procedure(nothing).answers<OwnBot[]>(),
  /** Those that the person can ask. */
  reachable: procedure(nothing).answers<ReachableBot[]>(),

  /** Opens the person's own conversation with a bot. */
  chat: procedure(bot).answers<{ dmId: string }>(),
  /** Carries out a "/bot" text in a conversation: what it makes gets one of its own. */
  meet: procedure(z.object({ channelId: id, text: messageText })).answers<{ dmId: string }>(),
  addToDm: procedure(z.object({ dmId: id, key: id })).answers<void>(),
};
