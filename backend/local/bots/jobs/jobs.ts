/** What bots do by themselves, read from the words of their job. */
import { addRoutine } from '#backend/local/bot-things/routines.ts';
import { TRIVIA } from '#backend/local/bots/jobs/trivia.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { dailyTime } from '#backend/local/orders/daily-time.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

type Job = {
  fits(job: string): boolean;
  /** What the bot will do, in a sentence that follows "It ". */
  says(job: string): string;
  /** What it needs for that; copies get it as well. */
  equip?(call: Call, bot: BotRow): void;
  /** What it sets up once. */
  begin?(call: Call, bot: BotRow): void;
};

export const DAILY_LINE = 'Post a line from your list';

const is = (words: RegExp) => (job: string) => words.test(job);

export const JOBS = {
  poll: {
    fits: is(/\b(?:polls?|votes?|voting)\b/i),
    says: () => 'starts a poll over its list when somebody says “vote”',
  },
  dailyLine: {
    fits: (job) => dailyTime(job) !== undefined,
    says: (job) => `posts a line from its list every day at ${dailyTime(job)}`,
    equip(call, bot) {
      const list = createToolList(call, bot);
      if (/\b(?:trivia|quiz)/i.test(bot.prompt)) for (const line of TRIVIA) list.add(line);
    },
    begin(call, bot) {
      const time_zone = new Intl.DateTimeFormat().resolvedOptions().timeZone;
      addRoutine(
        { backend: call, bot, placeId: bot.channel_id, asker: call.me },
        { text: DAILY_LINE, time: dailyTime(bot.prompt) ?? '09:00', time_zone },
      );
    },
  },
  welcome: {
    fits: is(/\b(?:welcom\w*|greet\w*|newcomers?|new (?:people|members?))\b/i),
    says: () => 'greets whoever joins, and shows them where to start',
  },
  catchUp: {
    fits: is(/\b(?:miss(?:ed)?|sum(?:s|ming)? up|summar\w+|catch(?:es|ing)? up|recaps?)\b/i),
    says: () => 'tells the newest messages when somebody asks what they missed',
  },
} satisfies Record<string, Job>;

export const jobsOf = (job: string): Job[] => Object.values(JOBS).filter(({ fits }) => fits(job));
