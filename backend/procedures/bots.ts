import { z } from 'zod';
import { botModels } from '#backend/procedures/bot-models.ts';
import { botProfile } from '#backend/procedures/bot-profile.ts';
import { botScreen } from '#backend/procedures/bot-screen.ts';
import { botSharing } from '#backend/procedures/bot-sharing.ts';
import { botTalk } from '#backend/procedures/bot-talk.ts';
import { procedure } from '#backend/procedures/declare.ts';
import { id, messageText, room } from '#backend/procedures/inputs.ts';
import type { RoomBot } from '#backend/records/bot.ts';

const reply = z.object({ messageId: id });

export const bots = {
  ...botProfile,
  ...botModels,
  ...botTalk,
  ...botSharing,
  ...botScreen,

  list: procedure(z.object({ room })).answers<RoomBot[]>(),

  /** Carries out a "/bot" text. */
  command: procedure(z.object({ channelId: id, text: messageText })).answers<void>(),

  stop: procedure(reply).answers<void>(),
  undo: procedure(reply).answers<void>(),
  retry: procedure(reply).answers<void>(),

  /** Whom a held step waits for, in words; null when the person may decide it. */
  stepAccess: procedure(z.object({ messageId: id, key: id })).answers<{
    waitingFor: string | null;
  }>(),

  /** Answers a step that waits for a person; `url` is a page they have to go on with. */
  decide: procedure(z.object({ messageId: id, key: id, approve: z.boolean() })).answers<{
    url?: string;
  }>(),
};
