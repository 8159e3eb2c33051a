/*
 * Writes a draft into the row of a bot and brings along what depends on it. `changeBot` checks the
 * right first, patches the row, and then compares the old row with the new one: a new job goes on
 * to `changeJobs`, a new name refreshes the messages in the bot's places.
 */
import { changeRoutine, removeRoutine } from '#backend/local/bot-things/routines.ts';
import { mayChangeBot } from '#backend/local/bots/bot-rights.ts';
import { DAILY_LINE, fillList, jobsOf } from '#backend/local/bots/jobs/jobs.ts';
import { botName } from '#backend/local/bots/making/bot-name.ts';
import type { Draft } from '#backend/local/bots/setup/read-words.ts';
import { dailyTime } from '#backend/local/orders/daily-time.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { placesOfBot, tellBot } from '#backend/local/shared/bots.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

/** Makes a bot be what it is said to be from now on. */
export function changeBot(call: Call, bot: BotRow, { name, job, tone, face }: Draft): BotRow {
  const { tables, hub } = call;
  if (!mayChangeBot(call, bot)) throw forbidden("You can't change this bot.");
  // An empty name, job or face keeps what the bot has. An empty tone is taken as it is and clears
  // the personality.
  const next = tables.bots.patch(bot.id, {
    name: !name || name === bot.name ? bot.name : botName(tables, bot.room, name, bot.id),
    prompt: job || bot.prompt,
    personality: tone,
    face: face || bot.face,
  });
  if (next.prompt !== bot.prompt) changeJobs(call, bot, next);
  tellBot(call, next);
  // Its messages are signed with the name.
  if (next.name !== bot.name) {
    hub.fire(...placesOfBot(tables, next).map((id) => `messages:channel:${id}`));
  }
  return next;
}

/** What it does by itself follows its new job; what it was told besides stays. */
function changeJobs(call: Call, before: BotRow, bot: BotRow) {
  const known = jobsOf(before.prompt);
  const time = dailyTime(bot.prompt);
  for (const routine of call.tables.routines.values()) {
    if (routine.bot_id !== bot.id || routine.text !== DAILY_LINE) continue;
    // A daily routine moves to the time in the new job, and goes if that job names none.
    if (time) changeRoutine({ backend: call }, routine, { time });
    else removeRoutine({ backend: call }, routine);
  }
  fillList(call, bot, before.prompt);
  // Jobs that the old prompt had too have begun already and don't begin again.
  for (const job of jobsOf(bot.prompt)) if (!known.includes(job)) job.begin?.(call, bot);
}
