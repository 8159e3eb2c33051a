/*
 * Answers with a single line, when the daily routine comes round or somebody asks for one. `isDue`
 * reads the message first, and where it says no, the skill returns nothing and leaves the message
 * alone. Otherwise the returned function gathers the candidates with `linesOf`, holds them against
 * what the bot lately said in the same place, and says the one that is most overdue.
 */
import { topicOf } from '#backend/local/bots/jobs/first-lines.ts';
import { DAILY_LINE, JOBS } from '#backend/local/bots/jobs/jobs.ts';
import { ownLine } from '#backend/local/bots/jobs/own-line.ts';
import { isListHere } from '#backend/local/bots/list-readers.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { readOrder } from '#backend/local/orders/order.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { botText } from '#backend/records/bot-reply.ts';

/**
 * Counts messages by anybody, not just the bot's. A line said further back counts as never said.
 */
const LOOKED_BACK = 500;

const NOW =
  /^(?:(?:and |ok,? |yes,? )?(?:another|next|one more|more|again|now|go|go on|go ahead|post|do it|say it|your turn|start)(?: one| it| something| a line| please| now)*)[\s.!?]*$/i;
const CHANGES =
  /^(?:add|put|remove|strike|delete|empty|clear|forget|remember|stop|keep|vote|show|list)$/;

/** Says another line, each day or when asked: first those that were never said there. */
export const sayLine: Skill = (asked) => {
  if (!isDue(asked)) return;
  return async (desk) => {
    const said = saidIn(asked);
    // `lastIndexOf` gives -1 for a line not said yet, which puts it first; after those comes the
    // one said longest ago. With A, B, A said and A, B, C to choose from, the places are 2, 1 and
    // -1, so C is next, then B.
    const [next] = linesOf(asked).sort((a, b) => said.lastIndexOf(a) - said.lastIndexOf(b));
    await desk.say(next ?? 'My list is empty. Tell me what to **add**.');
  };
};

function isDue({ bot, text }: Asked): boolean {
  if (text.includes(DAILY_LINE)) return true;
  const words = withoutCalls(text, bot.name);
  const topic = topicOf(bot.prompt);
  if (!topic && !JOBS.dailyLine.fits(bot.prompt)) return false;
  if (NOW.test(words)) return true;
  // "A question, please", but neither "I have a question" nor "add a question".
  const thing = topic?.one.split(' ').at(-1) ?? '';
  // Without a topic `thing` is empty, and every text includes the empty string, hence the test for
  // `topic` first. For “a trivia question” it is “question”.
  const isMeant = !!topic && (topic.words.test(words) || words.toLowerCase().includes(thing));
  return isMeant && !/^i\b/i.test(words) && !CHANGES.test(readOrder(words)?.verb ?? '');
}

function linesOf(asked: Asked): string[] {
  const { backend, bot, replyId } = asked;
  const own = ownLine(bot.prompt);
  // Copied, since `sayLine` sorts what it gets in place and would otherwise reorder the topic's
  // own lines.
  if (own) return [own];
  // What everybody may know is told everywhere.
  if (!isListHere(asked)) return [...(topicOf(bot.prompt)?.lines ?? [])];
  return createToolList(backend, bot, replyId)
    .all()
    .map(({ name }) => name);
}

const saidIn = ({ backend: { tables }, bot, placeId }: Asked): string[] =>
  tables.messages
    .in(placeId)
    .slice(-LOOKED_BACK)
    .flatMap((row) => (row.kind === 'bot' && row.author_id === bot.id ? botText(row.data) : []));
