import { DAILY_LINE } from '#backend/local/bots/jobs/jobs.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

const DAY_MS = 86_400_000;

/** Says another line of the bot's list each day, until all have had their turn. */
export const sayLine: Skill = ({ backend, bot, text, replyId }) => {
  if (!text.includes(DAILY_LINE)) return;
  return async (desk) => {
    const lines = createToolList(backend, bot, replyId).all();
    const line = lines[Math.floor(backend.now() / DAY_MS) % lines.length];
    await desk.say(line?.name ?? 'My list is empty. Tell me what to **add**.');
  };
};
