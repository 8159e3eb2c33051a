/*
 * Flips coins, rolls dice, or picks one of several things by chance. The message is tried as a
 * coin first, then as dice, and last as a choice, so “flip a coin” never reaches the bot's list. A
 * choice is made among the options named in the message, or else among the lines of the list. What
 * fits none of these gets no answer from here.
 */
import { listName } from '#backend/local/bots/jobs/list-name.ts';
import { isListHere } from '#backend/local/bots/list-readers.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { readOrder } from '#backend/local/orders/order.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

const COIN = /\b(?:flip|toss|throw)\b.*\bcoin\b|\bheads or tails\b/i;
/** "Roll a d20", "throw two dice", "roll 3d6", "roll!" */
const DICE =
  /\b(?:roll|throw)\b.*?\b(?:(\d{1,2}|two|three)\s*)?(?:dice|die|d(\d{1,4}))\b|^(?:roll|d(\d{1,4}))(?: please)?[\s.!?]*$/i;
const COUNTS: Record<string, number> = { two: 2, three: 3 };
const UNDECIDED = /^(?:which|what)\b.*\b(?:shall|should|could|can) (?:we|i)\b/i;
const ANY = /^(?:one|any|something|from (?:the|your) list)?(?: for (?:us|me))?$/i;
const SEVERAL = /,|\bor\b/i;

/**
 * Undefined for an empty array, which is how `pickOne` learns that there is nothing to pick from.
 */
const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(Math.random() * items.length)];

/** Decides for people who can't: by chance, among what they name or what is on the list. */
export const pickOne: Skill = (asked) => {
  const { backend, bot, replyId } = asked;
  const words = withoutCalls(asked.text, bot.name);
  if (COIN.test(words)) return (desk) => desk.say(oneOf(['Heads!', 'Tails!']) ?? '');
  const { verb, what = '' } = readOrder(words) ?? {};
  // “roll 3d6” gives `many` 3 and `sides` 6; a bare “d20” gives `alone` 20; “roll!” gives neither,
  // and so one die with six sides.
  const [rolls, many = '1', sides, alone] = DICE.exec(words) ?? [];
  if (rolls) {
    // The last `|| 6` catches “d0”, as `|| 1` below catches “0d6”: zero sides become six, and zero
    // dice become one.
    const most = Number(sides ?? alone ?? 6) || 6;
    const dice = Array.from(
      { length: COUNTS[many.toLowerCase()] ?? (Number(many) || 1) },
      () => 1 + Math.floor(Math.random() * most),
    );
    const sum = `**${dice.reduce((total, one) => total + one, 0)}**`;
    return (desk) => desk.say(dice.length > 1 ? `${dice.join(' + ')} = ${sum}` : sum);
  }
  const picks = /^(?:pick|choose|decide|suggest|recommend)$/.test(verb ?? '');
  const isFromList =
    (picks && ANY.test(what)) ||
    ((picks || UNDECIDED.test(words)) && !!listName(bot.prompt)?.isMeant(words));
  if (!isFromList && !(picks && SEVERAL.test(what))) return;
  const named = what.replace(/^.*?(?::|\b(?:between|from|among)\b)\s*/i, '');
  // “soup, bread, or cake” splits into four pieces, and the blank one between the comma and “or”
  // is dropped. “and” splits as well, but doesn't by itself make a text count as several options.
  const options = SEVERAL.test(named)
    ? named.split(/,|\bor\b|\band\b/i).flatMap((option) => option.trim() || [])
    : listed();
  const picked = oneOf(options);
  return (desk) =>
    desk.say(
      picked
        ? `I say: **${picked}**`
        : 'There is nothing to pick from yet. Tell me what to **add**.',
    );

  function listed() {
    // Where the list may not be told, it counts as empty, and the answer is that there is nothing
    // to pick from.
    if (!isListHere(asked)) return [];
    const all = createToolList(backend, bot, replyId).all();
    // A thing that somebody holds right now is left out.
    return all.flatMap(({ name, holder }) => (holder ? [] : name));
  }
};
