/** What bots do without a model, read from the words of their job. */
import { addRoutine } from '#backend/local/bot-things/routines.ts';
import { topicOf } from '#backend/local/bots/jobs/first-lines.ts';
import { listName } from '#backend/local/bots/jobs/list-name.ts';
import { ownLine } from '#backend/local/bots/jobs/own-line.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { dailyTime } from '#backend/local/orders/daily-time.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

/**
 * One kind of work a bot can have, chosen from the text of its job alone. `says` and `tells`
 * expect a text for which `fits` held: without a daily time, for instance, `dailyLine` would put
 * “undefined” into its sentence.
 */
type Job = {
  fits(job: string): boolean;
  /** What the bot will do, in a sentence that follows "It ". */
  says(job: string): string;
  /** The same in its own words, with something to try. */
  tells(job: string): string;
  /** What it sets up once. */
  begin?(call: Call, bot: BotRow): void;
};

/**
 * Both the text of the routine that `begin` sets up and the mark by which `isDue` in line-job.ts
 * knows it again. Change the wording, and a routine set up with the old one no longer matches
 * there.
 */
export const DAILY_LINE = 'Post a line from your list';

/**
 * Shared by `poll`, which needs a match, and `list`, which needs none, so that one job can't be
 * both.
 */
const VOTES = /\b(?:polls?|votes?|voting)\b/i;

/**
 * A pattern given to this must not carry the `g` flag: `test` would then go on from the last match
 * and answer differently from call to call.
 */
const is = (words: RegExp) => (job: string) => words.test(job);

/** "the films", "the shopping list", or no more than "its list". */
const listOf = (job: string, whose: string) => {
  const name = listName(job);
  return name ? `the ${name.all}` : `${whose} list`;
};

/**
 * `satisfies` checks the entries against `Job` but keeps their exact keys, so that line-job.ts and
 * without-work.ts can name `JOBS.dailyLine` and `JOBS.welcome`. The order of the keys is the order
 * in which `jobsOf` returns them.
 */
export const JOBS = {
  poll: {
    fits: is(VOTES),
    says: (job) => `starts a poll over ${listOf(job, 'its')} when somebody says “vote”`,
    tells: (job) =>
      `Say “vote”, and I start a poll over ${listOf(job, 'my')}. Or name what there is: “vote: soup or bread”.`,
  },
  dailyLine: {
    // A daily time is what parts this from `line`, which asks for a topic and no time, so a job
    // fits one of the two at most.
    fits: (job) => dailyTime(job) !== undefined,
    says(job) {
      const when = `every day at ${dailyTime(job)}`;
      // The bot's own line goes before the topic here, in `tells` and in `linesOf` of line-job.ts.
      // Keep the three in step, or a bot promises something other than what it posts.
      const [topic, line] = [topicOf(job), ownLine(job)];
      if (line) return `says “${line}” ${when}`;
      if (topic) return `posts ${topic.one} ${when}, and whenever somebody asks for one`;
      return `posts a line from its list ${when}, once you have told it to **add** some`;
    },
    tells(job) {
      const when = `every day at ${dailyTime(job)}`;
      const [topic, line] = [topicOf(job), ownLine(job)];
      if (line) return `I say “${line}” ${when}. Say “now”, and I do at once.`;
      if (topic) return `I post ${topic.one} ${when}. Say “${topic.one}, please” for one now.`;
      return `I post a line from my list ${when}. Tell me to **add** some, and say “now” for one.`;
    },
    // The routine carries `DAILY_LINE` and not the line itself, so what is posted gets chosen anew
    // each time. The '09:00' is for a prompt without a time, which `fits` rules out for the same
    // text.
    begin(call, bot) {
      // The zone of the machine this runs on, whatever zone the person who asks lives in.
      const time_zone = new Intl.DateTimeFormat().resolvedOptions().timeZone;
      addRoutine(
        { backend: call, bot, placeId: bot.channel_id, asker: call.me },
        { text: DAILY_LINE, time: dailyTime(bot.prompt) ?? '09:00', time_zone },
      );
    },
  },
  line: {
    fits: (job) => topicOf(job) !== undefined && !dailyTime(job),
    says: (job) => `has ${topicOf(job)?.one} for whoever asks`,
    tells: (job) => `Say “${topicOf(job)?.one}, please”, and you get one.`,
  },
  welcome: {
    fits: is(/\b(?:welcom\w*|greet\w*|newcomers?|new (?:people|members?))\b/i),
    says: () => 'greets whoever joins, and shows them where to start',
    tells: () => 'I greet whoever joins. Say “welcome me” to see how.',
  },
  catchUp: {
    fits: is(/\b(?:miss(?:ed)?|sum(?:s|ming)? up|summar\w+|catch(?:es|ing)? up|recaps?)\b/i),
    says: () => 'tells the newest messages when somebody asks what they missed',
    tells: () => 'Ask “what did I miss?”, and I tell you.',
  },
  chance: {
    fits: is(/\b(?:coins?|dice|d20|randomly|decide)\b/i),
    says: () => 'flips coins, rolls dice, and picks when somebody can’t decide',
    tells: () => 'Say “flip a coin”, “roll a die” or “pick soup or bread”.',
  },
  notes: {
    fits: is(
      /\b(?:answers?|faqs?|explains?|minutes|notes?|rules|remembers? (?:that|what|who|when))\b/i,
    ),
    says: () => 'answers from what you told it to **remember**',
    tells: () => 'I answer from what you told me: say **remember**, and what.',
  },
  list: {
    fits: (job) => listName(job) !== undefined && !VOTES.test(job),
    says: (job) => `keeps ${listOf(job, 'a')}: tell it what to **add**, and ask what there is`,
    tells(job) {
      const name = listName(job);
      // `one` is “something” where the name already ends in list, collection or library, and the
      // question then asks for the list as a whole. Other names are plural by now: “Collect
      // recipes” gives “which recipes do we have?”.
      const asks =
        name?.one === 'something' ? 'what is on the list?' : `which ${name?.all} do we have?`;
      return `I keep ${listOf(job, 'a')}. Tell me to **add** ${name?.one ?? 'something'}, or ask “${asks}”`;
    },
  },
} satisfies Record<string, Job>;

/**
 * A job may fit several entries or none: “Welcome newcomers and sum up what they missed” gives
 * `welcome` and `catchUp`. `fits` is taken off its object here, so no entry may use `this` in it.
 */
export const jobsOf = (job: string): Job[] => Object.values(JOBS).filter(({ fits }) => fits(job));

/** Puts onto a bot's list what it can say on its first day. Of what it said `before`, people's own lines stay. */
export function fillList(call: Call, bot: BotRow, before?: string) {
  const topic = topicOf(bot.prompt);
  const last = before === undefined ? undefined : topicOf(before);
  // Compares the topics themselves, not their lines. Two jobs without a topic are equal as well,
  // both being undefined, and leave the list alone.
  if (topic === last) return;
  const list = createToolList(call, bot);
  // Read once, before anything is struck or added; both loops below look lines up by their exact
  // text.
  const known = new Map(list.all().map((line) => [line.name, line]));
  // Strikes the old topic's lines where they are still on the list. Whatever else is there was put
  // there by people and isn't touched.
  for (const line of last?.lines ?? []) {
    const old = known.get(line);
    if (old) list.strike(old);
  }
  for (const line of topic?.lines ?? []) if (!known.has(line)) list.add(line);
}
