import { readOrder } from '#backend/local/orders/order.ts';
import { spoken } from '#backend/local/orders/spoken.ts';

/** What is to be begun: one thing, or each line of a list. */
export type WorkAsked = { start: string } | { list: string[] };

const ITEM = /^\s*(?:[-*+•]|\d+[.)])\s+(?:\[[ x]?\]\s*)?(.*\S)\s*$/i;

/** "Start on Saturday" tells when, "Start here" where, and neither what. */
const WHEN =
  /^(?:(?:on|at|by|from|in|this|next|around|before|after)\s+)?(?:the\s+)?(?:\d|(?:mon|tues|wednes|thurs|fri|satur|sun)day|here\b|today|tonight|tomorrow|now|soon|early|earlier|late|later|again|over|(?:a|an|one|two|three|five|ten) (?:min|hour|day|week)|noon|midnight|morning|afternoon|evening|week|month|year)/i;

/**
 * What somebody asks to begin, in words that are said to whoever is to do it (see `saidTo`). The order
 * stands at the beginning: "When do we start?" begins nothing.
 */
export function workAsked(text: string): WorkAsked | undefined {
  const lines = spoken(text)
    .split('\n')
    .filter((line) => line.trim());
  // A line may say what the list is.
  const items = /:\s*$/.test(lines[0] ?? '') ? lines.slice(1) : lines;
  const list = items.flatMap((line) => ITEM.exec(line)?.[1] ?? []);
  if (list.length && list.length === items.length) return { list };

  const [first = ''] = lines;
  const { verb, what = '' } = readOrder(first) ?? {};
  if (verb !== 'start' && verb !== 'begin') return;
  const isOffered = /\?\s*$/.test(first) && !/\byou\b/i.test(first);
  const thing = what.replace(
    /^(?:to )?work(?:ing)?\s+on\s+|^(?:with|on)\s+(?!\p{Lu}\p{L}+day)/iu,
    '',
  );
  if (!thing || isOffered || WHEN.test(what) || WHEN.test(thing)) return;
  return { start: thing };
}
