/*
 * Takes a job away from a bot when its chat partner says to stop. The outer function only decides,
 * and returns nothing where the words aren't for it; the function it returns does the change and
 * answers.
 */
import { withoutWork } from '#backend/local/bots/jobs/without-work.ts';
import { changeBot } from '#backend/local/bots/setup/change-bot.ts';
import { draftOf } from '#backend/local/bots/setup/set-up-bots.ts';
import { readStop } from '#backend/local/orders/stop.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

/** A bot that is told to stop what it does by itself does, where that person may change it. */
export const endWork: Skill = ({ backend, asker, bot, text }) => {
  const ended = readStop(withoutCalls(text, bot.name));
  if (ended === undefined || bot.worker) return;
  const job = withoutWork(bot.prompt, ended);
  // Nothing in the job matched, so there is nothing to end here.
  if (job === bot.prompt) return;
  return async (desk) => {
    try {
      const call = { ...backend, me: asker };
      backend.records.together(() => changeBot(call, bot, { ...draftOf(bot), job }));
    } catch (failure) {
      // A refusal becomes the answer; any other failure goes on up.
      if (!(failure instanceof Refusal)) throw failure;
      return desk.say(failure.message);
    }
    await desk.say('All right, I no longer do.');
  };
};
