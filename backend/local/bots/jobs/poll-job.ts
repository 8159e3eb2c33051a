/*
 * Turns a message that speaks of a vote into a call of the `poll_start` tool. The answers come
 * from the message if it names two or more, and otherwise from the bot's list, where that may be
 * told. With fewer than two in the end, it asks for more and starts nothing.
 */
import { isListHere } from '#backend/local/bots/list-readers.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

/**
 * The same limits as in the tool's input in poll-tool.ts; both are cut to size below, as the
 * schema there refuses anything longer.
 */
const MOST_ANSWERS = 10;
const LONGEST_ANSWER = 80;

const VOTE = /\b(?:vote|poll)\b/i;
/** "vote: soup, bread or cake", "a poll on soup and bread" */
const ANSWERS = /\b(?:vote|poll)\b(?:[^:]*:|.*?\b(?:on|between|with)\b)\s*(.+)/is;

/** Starts a poll, over what is named or else over the bot's list. */
export const startPoll: Skill = (asked) => {
  const { backend, bot, text, replyId } = asked;
  if (!VOTE.test(text)) return;
  return async (desk) => {
    const [, named = ''] = ANSWERS.exec(text) ?? [];
    const answers = named
      .split(/,|\bor\b|\band\b/i)
      .map((answer) => answer.replace(/[?.!\s]+$/, '').trim())
      .filter(Boolean);
    const listed = isListHere(asked) ? createToolList(backend, bot, replyId).all() : [];
    // A single named answer is no choice, so the list takes its place.
    const offered = answers.length > 1 ? answers : listed.map(({ name }) => name);
    if (offered.length < 2) {
      await desk.say('A vote needs two answers at least. Tell me to **add** them to my list.');
      return;
    }
    const started = await desk.use('poll_start', {
      question: 'What shall it be?',
      answers: offered.slice(0, MOST_ANSWERS).map((answer) => answer.slice(0, LONGEST_ANSWER)),
    });
    if (started.failed) await desk.say('Then there is no vote.');
  };
};
