import { listName } from '#backend/local/bots/jobs/list-name.ts';
import { isListHere } from '#backend/local/bots/list-readers.ts';
import { createToolList } from '#backend/local/bots/tool-list.ts';
import { readOrder } from '#backend/local/orders/order.ts';
import { withoutCalls } from '#backend/local/orders/without-calls.ts';
import type { Skill } from '#backend/local/replies/skill.ts';

const COIN = /\b(?:flip|toss|throw)\b.*\bcoin\b|\bheads or tails\b/i;
/** "Roll a d20", "throw the dice", "roll!" */
const DICE =
  /\b(?:roll|throw)\b.*?\b(?:dice|die|d(\d{1,4}))\b|^(?:roll|d(\d{1,4}))(?: please)?[\s.!?]*$/i;
const UNDECIDED = /^(?:which|what)\b.*\b(?:shall|should|could|can) (?:we|i)\b/i;
const ANY = /^(?:one|any|something|from (?:the|your) list)?(?: for (?:us|me))?$/i;
const SEVERAL = /,|\bor\b/i;

const oneOf = <Item>(items: readonly Item[]) => items[Math.floor(Math.random() * items.length)];

/** Decides for people who can't: by chance, among what they name or what is on the list. */
export const pickOne: Skill = (asked) => {
  const { backend, bot, replyId } = asked;
  const words = withoutCalls(asked.text, bot.name);
  if (COIN.test(words)) return (desk) => desk.say(oneOf(['Heads!', 'Tails!']) ?? '');
  const { verb, what = '' } = readOrder(words) ?? {};
  const [rolls, sides, alone] = DICE.exec(words) ?? [];
  if (rolls) {
    const count = Number(sides ?? alone ?? 6) || 6;
    return (desk) => desk.say(`**${1 + Math.floor(Math.random() * count)}**`);
  }
  const picks = /^(?:pick|choose|decide|suggest|recommend)$/.test(verb ?? '');
  const isFromList =
    (picks && ANY.test(what)) ||
    ((picks || UNDECIDED.test(words)) && !!listName(bot.prompt)?.isMeant(words));
  if (!isFromList && !(picks && SEVERAL.test(what))) return;
  const named = what.replace(/^.*?(?::|\b(?:between|from|among)\b)\s*/i, '');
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
    if (!isListHere(asked)) return [];
    const all = createToolList(backend, bot, replyId).all();
    return all.flatMap(({ name, holder }) => (holder ? [] : name));
  }
};
