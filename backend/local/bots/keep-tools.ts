import { listName } from '#backend/local/bots/jobs/list-name.ts';
import { isListHere, otherReaders, requireListHere } from '#backend/local/bots/list-readers.ts';
import { type Request, readRequests } from '#backend/local/bots/requests.ts';
import { followScript } from '#backend/local/bots/script.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { mannerOf } from '#backend/local/orders/manner.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

/** Whoever keeps tools knows how to look after them, too. */
export const isToolKeeper = ({ prompt }: BotRow): boolean => listName(prompt)?.all === 'tools';

const LENDS = /\b(?:lends?|lent|lending|borrow\w*|who has|who took|tools?)\b/i;
const SHORT_WORDS = 3;

/** Keeps the bot's list, whatever it is of. */
export const keepTools: Skill = (asked) => {
  const { backend, bot, asker, text, replyId } = asked;
  const tools = createToolList(backend, bot, replyId);
  const name = listName(bot.prompt);
  const read = readRequests(text);
  const requests = read.length || !isAboutList() ? read : [{ kind: 'list' } as const];
  if (!requests.length || !requests.every(isForList)) return;
  return async (desk) => {
    requireListHere(asked);
    for (const request of requests) {
      await followScript(request, desk, {
        tools,
        things: name?.all ?? 'things',
        others: otherReaders(asked),
        askerId: asker._id,
      });
    }
  };

  /** "Which films?", "show me the films" */
  function isAboutList() {
    const words = withoutCalls(text, bot.name);
    const asks = words.split(' ').length <= SHORT_WORDS || /question|order/.test(mannerOf(words));
    return !!name?.isMeant(words) && asks;
  }

  /** Of a film, nobody asks who has it: "I have a question" is about none either. */
  function isForList(wish: Request): boolean {
    if (wish.kind === 'care') return isToolKeeper(bot);
    if (wish.kind === 'stock' || !('tool' in wish) || LENDS.test(bot.prompt)) return true;
    return isListHere(asked) && tools.find(wish.tool) !== undefined;
  }
};
