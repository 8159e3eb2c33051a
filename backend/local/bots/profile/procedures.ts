/** What one bot is, knows and does, for its card and its computer. */
import { zipSync } from 'fflate';
import { previewsOf } from '#backend/local/apps/apps.ts';
import { forgetForGood, notesOf } from '#backend/local/bot-things/notes.ts';
import { changeRoutine, removeRoutine, routinesOf } from '#backend/local/bot-things/routines.ts';
import { mayChangeBot, requireBot, requireOwnBot } from '#backend/local/bots/bot-rights.ts';
import { botActivity } from '#backend/local/bots/profile/bot-activity.ts';
import { keepDownload } from '#backend/local/bots/profile/downloads.ts';
import { nextTime } from '#backend/local/clock/daily.ts';
import { bytesOf, filesOf, textOf } from '#backend/local/computer/files.ts';
import { shortPath } from '#backend/local/computer/paths.ts';
import { dismissBot } from '#backend/local/servers/dismiss-bots.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot, tellBot, worksIn } from '#backend/local/shared/bots.ts';
import { forbidden, notFound } from '#backend/local/shared/refusal.ts';
import { requirePlace } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const profileProcedures: Router<'bots'> = {
  setFace({ key, face }, call) {
    const bot = requireOwnBot(call, key);
    tellBot(call, call.tables.bots.patch(bot.id, { face }));
  },

  pause({ key, paused }, call) {
    const bot = requireOwnBot(call, key);
    tellBot(call, call.tables.bots.patch(bot.id, { paused }));
  },

  remove: ({ key }, call) => dismissBot(call, requireOwnBot(call, key), call.me._id),

  addToRoom({ channelId, key }, call) {
    const { tables, me } = call;
    const { id, room, channel } = requirePlace(tables, me, channelId);
    // requireBot lets in people who merely know the bot, so the maker is checked separately below.
    // Managing the bots of the server isn't enough to bring one along.
    const bot = requireBot(call, key);
    // The target has to be a channel of the room that the bot lives in; a conversation or another
    // server's channel is answered as not found.
    if (!channel || bot.room !== room) throw notFound('channel');
    if (bot.by_id !== me._id) throw forbidden("You can't bring this bot along.");
    // Ends quietly if it works there already, which also keeps the id from being in its groups
    // twice.
    if (worksIn(tables, bot, id)) return;
    tellBot(call, tables.bots.patch(key, { groups: [...(bot.groups ?? []), id] }));
  },

  // The audience is the caller alone, so two people may get different notes of the same bot.
  memories: ({ key }, { tables, me }) =>
    notesOf(tables, requireBot({ tables, me }, key).id, [me._id]).map(({ id, text }) => ({
      id,
      text,
    })),

  forget({ key, id }, call) {
    const bot = requireOwnBot(call, key);
    const notes = notesOf(call.tables, bot.id, [call.me._id]);
    // Without an id all notes that the caller can see are meant. An id that isn't among them
    // leaves an empty list, and nothing is forgotten.
    const meant = notes.filter((note) => id === undefined || note.id === id);
    forgetForGood(
      call,
      meant.map((note) => note.id),
    );
  },

  // The next time is worked out from the clock at each call, not read from the alarm, so a paused
  // routine shows one too.
  routines: ({ key }, { tables, me, now }) =>
    routinesOf(tables, requireBot({ tables, me }, key).id, [me._id]).map((routine) => ({
      id: routine.id,
      text: routine.text,
      paused: routine.paused,
      last: routine.last,
      nextAt: nextTime(routine, now()),
      time: routine.time,
      timeZone: routine.time_zone,
    })),

  routinePause: ({ id, paused }, call) =>
    changeRoutine({ backend: call }, requireRoutine(call, id), { paused }),
  routineDelete: ({ id }, call) => removeRoutine({ backend: call }, requireRoutine(call, id)),

  activity({ key }, call) {
    const { tables, me } = call;
    const bot = tables.bots.get(key);
    // Null instead of a refusal, and the same for a bot that doesn't exist, has no room or isn't
    // known to the caller, so the answer doesn't tell these apart.
    if (!bot?.room || !knowsBot(tables, me._id, bot)) return null;
    return {
      name: bot.name,
      previews: previewsOf(call, key, me._id),
      ...botActivity(tables, me._id, bot),
    };
  },

  files: ({ key }, call) =>
    [...readable(call, key).values()].map(({ path, size }) => ({ path, size })),

  peek({ key, path }, call) {
    const file = readable(call, key).get(path);
    if (!file) throw notFound('file');
    // Null means that the file is there but has no text to show; a missing file is refused above.
    return { text: textOf(file) ?? null };
  },

  file: {
    waits({ key, path }, call) {
      const file = readable(call, key).get(path);
      if (!file) throw notFound('file');
      // The download is named by what follows the last slash: "/workspace/a/b.txt" becomes
      // "b.txt". Without a slash, -1 + 1 is 0 and the whole path stays.
      return keepDownload(call, path.slice(path.lastIndexOf('/') + 1), bytesOf(file));
    },
  },

  archive: {
    waits({ key }, call) {
      const { name } = requireBot(call, key);
      const files = [...readable(call, key).values()];
      // Packed under short paths, so "/workspace/a/b.txt" lies in the archive as "a/b.txt". Level
      // 1 favours speed over size, as the call waits for the packing.
      const packed = zipSync(
        Object.fromEntries(files.map((file) => [shortPath(file.path), bytesOf(file)])),
        { level: 1 },
      );
      return keepDownload(call, `${name}.zip`, Buffer.from(packed));
    },
  },
};

/** A bot's files, for those who may read them. */
function readable(call: Call, key: string) {
  // The order matters: somebody who doesn't know the bot gets "not found" here, and just those who
  // know it can learn that its files are closed to them.
  const bot = requireBot(call, key);
  if (!mayChangeBot(call, bot)) {
    throw forbidden('Only its maker, and who manages the bots here, can read its files.');
  }
  return filesOf(call.tables, key, [call.me._id]);
}

function requireRoutine(call: Call, id: string) {
  const routine = call.tables.routines.get(id);
  const bot = routine && requireOwnBot(call, routine.bot_id);
  // Owning the bot isn't enough, the routine must also be among those that the caller can see. An
  // unknown id skips both lookups and ends in the same refusal.
  const known = bot && routinesOf(call.tables, bot.id, [call.me._id]).find((one) => one.id === id);
  if (!known) throw notFound('routine');
  return known;
}
