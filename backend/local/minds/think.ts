/** Has a model answer, for those who brought a key for it. */
import type Anthropic from '@anthropic-ai/sdk';
import { z } from 'zod';
import { effortOf } from '#backend/local/bots/models/bot-routing.ts';
import { hearAnswer } from '#backend/local/minds/hear-answer.ts';
import { createLimits } from '#backend/local/minds/limits.ts';
import { whatIsAsked, whoYouAre } from '#backend/local/minds/prompt.ts';
import { serviceModel, thinkingModel } from '#backend/local/minds/thinking-model.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import type { Desk } from '#backend/local/replies/desk.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';

/** The others refuse to be told. */
const TAKES_EFFORT = /opus|sonnet/;
/**
 * Ends a turn that stopped early, whether a limit was reached or the answer ran into max_tokens.
 */
const MORE = 'There is more to do. Ask me to go on.';

/**
 * Decides before any work whether a model answers at all: with no choice of model it returns
 * undefined in place of a function, and takeTurn never runs.
 */
export const think: Skill = (asked) => {
  const { backend, bot, text, replyId } = asked;
  // Without a row for this reply the key holder is undefined, and thinkingModel then chooses
  // nothing.
  const choice = thinkingModel(backend, bot, text, backend.tables.turns.get(replyId)?.key);
  return choice && ((desk) => takeTurn(asked, desk, serviceModel(choice.model)));
};

/** Lets the model use the bot's tools, until it has nothing more to call. */
async function takeTurn(asked: Asked, desk: Desk, model: string) {
  const messages: Anthropic.MessageParam[] = [{ role: 'user', content: whatIsAsked(asked) }];
  // Where this stays undefined, the spread below leaves output_config out of the question
  // altogether.
  const effort = TAKES_EFFORT.test(model) ? effortOf(asked.backend.tables, asked.bot) : undefined;
  const question = {
    model,
    system: whoYouAre(asked),
    max_tokens: 32_000,
    ...(effort && { output_config: { effort } }),
    tools: Object.entries(desk.tools).map(([name, { text, input }]) => ({
      name,
      description: text,
      input_schema: z.toJSONSchema(input, { io: 'input' }) as Anthropic.Tool.InputSchema,
    })),
    // Each round says again what was said before.
    cache_control: { type: 'ephemeral' as const },
  };
  // Made once for the turn, outside the loop, so that the counts add up over its rounds.
  const limits = createLimits(asked);
  for (;;) {
    const { message, results } = await hearAnswer(asked, desk, { ...question, messages }, limits);
    const { content, stop_reason } = message;
    // No results means that no tool was called, so there is nothing to send back and the turn is
    // over.
    if (!results.length) return end(desk, stop_reason);
    limits.countAnswer(message);
    const reached = limits.reached();
    if (reached) {
      desk.reply.add({ type: 'text', text: `${reached}. ${MORE}` });
      return;
    }
    // Both go in together and in this order: the service wants the results of tools right after
    // the answer that called them.
    messages.push(
      // The service takes no blank texts, though it gives some.
      {
        role: 'assistant',
        content: content.filter((one) => one.type !== 'text' || one.text.trim()),
      },
      { role: 'user', content: results },
    );
  }
}

/**
 * Settles a turn whose last answer called no tool. The note for max_tokens is added before the
 * check for an empty reply, so an answer cut off before its first word ends with that note and not
 * as EMPTY.
 */
function end({ reply }: Desk, reason: Anthropic.StopReason | null) {
  if (reason === 'max_tokens') reply.add({ type: 'text', text: MORE });
  if (reason === 'refusal') throw new Refusal(502, 'REFUSED', 'The model declined to answer this.');
  if (reason === 'model_context_window_exceeded') {
    throw new Refusal(502, 'TOO_LONG', 'This got too long for the model. Ask for a part of it.');
  }
  // This looks at the whole reply: parts from earlier rounds count, even if the last answer
  // brought none.
  if (!reply.read().parts.length) {
    throw new Refusal(502, 'EMPTY', "The model's answer was empty.");
  }
}
