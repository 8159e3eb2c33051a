import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id } from '#backend/procedures/inputs.ts';
import type {
  BotActivity,
  BotDownload,
  BotFile,
  BotNote,
  BotRoutine,
} from '#backend/records/bot.ts';

const bot = z.object({ key: id });
const file = z.object({ key: id, path: z.string().max(1_000) });

/** What one bot is, knows and does. Its `key` is its id. */
export const botProfile = {
  /** Opens the chat in which a bot is made for a channel, or the one of that name is changed. */
  setup: procedure(z.object({ channelId: id, editing: z.string().max(100).optional() })).answers<{
    dmId: string;
  }>(),

  setFace: procedure(z.object({ key: id, face: z.string().trim().min(1).max(40) })).answers<void>(),
  pause: procedure(z.object({ key: id, paused: z.boolean() })).answers<void>(),
  /** It leaves, with all that it made. */
  remove: procedure(bot).answers<void>(),
  /** Has it work in a further channel. */
  addToRoom: procedure(z.object({ channelId: id, key: id })).answers<void>(),

  memories: procedure(bot).answers<BotNote[]>(),
  /** Forgets one note, or all. */
  forget: procedure(z.object({ key: id, id: id.optional() })).answers<void>(),

  routines: procedure(bot).answers<BotRoutine[]>(),
  routinePause: procedure(z.object({ id, paused: z.boolean() })).answers<void>(),
  routineDelete: procedure(z.object({ id })).answers<void>(),

  /** What its computer shows; null once it is gone. */
  activity: procedure(bot).answers<BotActivity | null>(),
  files: procedure(bot).answers<BotFile[]>(),
  /** A file's text; null for one that isn't text. */
  peek: procedure(file).answers<{ text: string | null }>(),
  /** A copy of a file, or of all of them, to be downloaded. */
  file: procedure(file).answers<BotDownload>(),
  archive: procedure(bot).answers<BotDownload>(),
};
