import { jobsOf } from '#backend/local/bots/jobs/jobs.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

/** A bot that is given its job says what it will do about it. */
export const beginJob: Skill = ({ bot, text }) => {
  const jobs = text === bot.prompt ? jobsOf(text) : [];
  if (!jobs.length) return;
  const lines = jobs.map((job) => `- ${job.says(text)}`);
  return (desk) => desk.say(['I follow a script. This bot', ...lines].join('\n'));
};
