/*
 * Carries out a "make" command, from nothing or as a remix of a named bot. startBot settles the
 * source, the prompt, the rights and the model before makeBot stores anything, so a refusal there
 * leaves no bot behind. A remix then gets the source's files, its list where that may be known,
 * and its model setting, while a bot from nothing is asked to do its job at once.
 */
import { mayChangeBot } from '#backend/local/bots/bot-rights.ts';
import { isListHere } from '#backend/local/bots/list-readers.ts';
import { makeBot } from '#backend/local/bots/making/make-bot.ts';
import type { readCommand } from '#backend/local/bots/making/read-command.ts';
import { modelsFor } from '#backend/local/bots/models/bot-routing.ts';
import type { Pip } from '#backend/local/bots/pip.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { bytesOf, filesAt, saveFiles } from '#backend/local/computer/files.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { knowsBot, worksIn } from '#backend/local/shared/bots.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Place } from '#backend/local/shared/rights.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

const DAY_MS = 86_400_000;
const EXPERT = 'openai/gpt-6.1-sol';

type Start = Extract<ReturnType<typeof readCommand>, { kind: 'make' }>;

export const unclear = () =>
  new Refusal(400, 'BAD_COMMAND', 'Say what the bot should do, as in “/bot sort our links”.');

/** Makes the bot that a "/bot" text asks for, and has it begin its job. */
export function startBot(
  call: Call,
  pip: Pip,
  place: Place,
  { job, mode, model, lasts = DAY_MS, from }: Start,
  request: string,
): BotRow {
  const { tables, me, now } = call;
  const source = from ? requireNamed(call, place, from) : undefined;
  const prompt = job || source?.prompt;
  if (!prompt) throw unclear();
  if (source && !mayChangeBot(call, source)) throw forbidden("You can't read this bot's files.");
  if (model && !modelsFor(tables, { by_id: me._id }).some(({ id }) => id === model)) {
    throw new Refusal(400, 'NO_MODEL', `There is no model “${model}”.`);
  }
  const { bot, line } = makeBot(call, place, {
    prompt,
    request,
    mode,
    name: source?.name,
    face: source?.face,
    personality: source?.personality,
    from: source?.name,
    // What is made from a bot that stays, stays.
    ...(!(source && !source.expires_at) && { expires_at: now() + lasts }),
  });
  if (source) copyFiles(call, source, bot);
  const inherited = source && tables.botModels.get(source.id);
  const chosen = model ?? (mode === 'expert' ? EXPERT : undefined);
  // Each of these replaces what the one before has set, so their order ranks them: a chosen model
  // first, then the source's setting, then "faster". A model named in the command also goes before
  // the one that "expert" stands for.
  if (mode === 'fast') tables.botModels.set(bot.id, { preset: 'faster' });
  if (inherited) tables.botModels.set(bot.id, inherited);
  if (chosen) tables.botModels.set(bot.id, { ...inherited, model: chosen });
  // The line's channel is used, not the bot's home, as the two differ when the bot was made in a
  // thread.
  if (!source) pip.ask(bot, me, { channel_id: line.channel_id, text: job, request_id: line._id });
  return bot;
}

/** What everybody knows who meets the new bot: files, and the list that they tell of. */
function copyFiles(backend: Call, source: BotRow, bot: BotRow) {
  const placeId = bot.channel_id;
  const files = [...filesAt({ backend, bot: source, placeId }).values()];
  saveFiles({ backend, bot, placeId }, new Map(files.map((file) => [file.path, bytesOf(file)])));
  const list = createToolList(backend, bot);
  // It's asked of the source but at the new bot's home: the list comes along only if everybody
  // there can read where the source lives.
  const isKnown = isListHere({ backend, bot: source, placeId });
  if (isKnown) list.copyFrom(createToolList(backend, source).all());
  if (list.all().length) list.save();
}

/** A bot that works in a place, or else one of the same server, by its name. */
export function requireNamed(
  { tables, me }: Call,
  { id, room }: Pick<Place, 'id' | 'room'>,
  name: string,
): BotRow {
  const searched = name.toLowerCase();
  const named = tables.bots.filter(
    (bot) => !bot.worker && bot.name.toLowerCase() === searched && knowsBot(tables, me._id, bot),
  );
  // Of several with that name, one that works in this very place goes before others of the room. A
  // bot that the caller doesn't know is "not found", just like one that doesn't exist.
  const found =
    named.find((bot) => worksIn(tables, bot, id)) ?? named.find((bot) => bot.room === room);
  if (!found) throw notFound('bot');
  return found;
}
