/*
 * Answers a message that holds a screen order without asking a model. The text is read into an
 * order, the order becomes one tool call, and the skill waits for the screen before it says
 * anything. A failed call is repeated in its own words, while a good answer is parsed and put into
 * a sentence that depends on its shape and on the kind of order.
 */
import { z } from 'zod';
import { type Order, readOrder } from '#backend/local/bot-screen/orders.ts';
import { plainText } from '#backend/local/bot-screen/plain-text.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { readJson } from '#realtime/read-json.ts';

/** As much as anybody reads in a chat. */
const TOLD = 40;
const LABEL_LENGTH = 80;
const ANSWER_LENGTH = 1_000;

/**
 * The result is either a list of components or an account of what was done. Steps that are missing
 * or malformed count as none, so they don't spoil the rest of the answer.
 */
const answer = z.object({
  result: z
    .union([
      z.array(
        z.object({
          component: z.string(),
          label: z.string().optional(),
          offPage: z.boolean().optional(),
        }),
      ),
      z.object({
        error: z.union([z.string(), z.object({ message: z.string() })]).optional(),
        applied: z.array(z.unknown()).optional(),
        steps: z.array(z.object({ result: z.unknown().optional() })).catch([]),
      }),
    ])
    .optional(),
  error: z.string().optional(),
});

/** Uses a screen, by orders that it takes literally. */
export const useScreen: Skill = ({ text }) => {
  const order = readOrder(text);
  if (!order) return;
  return async (desk) => {
    const { tool, input } = callFor(order);
    const { text: heard, failed } = await desk.use(tool, input);
    await desk.say(failed ? heard : inWords(order, heard));
  };
};

function callFor({ kind, person, ...rest }: Order): { tool: string; input: object } {
  const whose = person ? { person } : {};
  const tool = { see: 'snapshot', find: 'query', act: 'act', suggest: 'suggest' }[kind];
  return { tool, input: { ...rest, ...whose } };
}

function inWords({ kind }: Order, heard: string): string {
  const told = readJson(answer, heard);
  // A long answer is cut, and no JSON any more.
  if (!told) return 'There is more than I can tell in one go. Ask me to **find** something.';
  const { result, error } = told;
  if (Array.isArray(result)) {
    const lines = result.flatMap(({ label, component, offPage }) =>
      label && !offPage ? [`- ${plainText(label, LABEL_LENGTH)} (${component})`] : [],
    );
    if (!lines.length) return 'I see nothing of that.';
    // With 45 lines, 40 are shown and the last one says "and 5 more".
    const more = lines.length - TOLD;
    return [...lines.slice(0, TOLD), ...(more > 0 ? [`and ${more} more`] : [])].join('\n');
  }
  // An error beside the result comes first, then the one inside it, which may be a text or an
  // object with a message.
  const failure =
    error ?? (typeof result?.error === 'object' ? result.error.message : result?.error);
  if (failure) return `That didn't work: ${failure}`;
  if (kind === 'suggest' && !result?.applied?.length) return 'Nothing there takes that.';
  if (kind === 'suggest') return 'Have a look: you can keep it or take it off again.';
  const others = (result?.steps ?? []).flatMap(({ result: told }) => otherwise(told) ?? []);
  return others.length ? plainText(others.join(' '), ANSWER_LENGTH) : 'Done.';
}

/** What came of a step, where that isn't what was ordered, or not yet. */
function otherwise(told: unknown): string | undefined {
  // A plain 'Pressed "Save".' is as ordered and stays untold, but one that ends in "still
  // running." is passed on, as is any other text.
  const isDone = typeof told !== 'string' || /^Pressed "(?!.*still running\.$)/s.test(told);
  return isDone ? undefined : told.replace(/ \(c\d+\)/g, '');
}
