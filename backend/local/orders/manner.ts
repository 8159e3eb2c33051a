/** How somebody means a line that they say to a bot. No model reads along: it goes by their words. */
import { readOrder } from '#backend/local/orders/order.ts';
import { spoken } from '#backend/local/orders/spoken.ts';
import { readStop } from '#backend/local/orders/stop.ts';

export type Manner =
  | 'hello'
  /** Also praise, and a thumb up: nothing is asked. */
  | 'thanks'
  | 'yes'
  | 'no'
  | 'stop'
  | 'order'
  | 'question'
  /** Whatever else people say. */
  | 'talk';

/** Whether a line is made of nothing but these. */
function only(phrases: string) {
  // Line breaks in a list part phrases just as "|" does: a line "a|b" followed by a line "c"
  // becomes "a|b|c".
  const each = phrases
    .trim()
    .split(/\s*\n\s*/)
    .join('|');
  // No letter, digit or apostrophe may touch a phrase, so "no" is not cut out of "now". It also
  // makes the order of phrases matter less: in "okay", "ok" fails at the "a" and the longer phrase
  // gets its turn.
  const pattern = new RegExp(`(?<![\\p{L}\\p{N}'])(?:${each})(?![\\p{L}\\p{N}'])`, 'giu');
  // Takes the phrases out and looks for letters or digits left over. Words without any would pass
  // every list, which is why mannerOf deals with those first.
  return (words: string) => !/[\p{L}\p{N}]/u.test(words.replace(pattern, ''));
}

const BESIDES =
  'well|oh|ah|and|so|very|really|please|pls|plz|now|then|all|everyone|everybody|there|you';
/**
 * Part of the thanks as well: "yes, great" is more than a yes, but is made of nothing but thanks.
 */
const AGREEING = 'yes|yep|yeah|yup|yes please|ok|okay|sure thing|sure|of course|agreed';

const isHello = only(`
  hi+|hello|hey+|hiya|howdy|greetings
  (?:good )?(?:morning|day|afternoon|evening)
  ${BESIDES}|folks|guys|team`);
const isYes = only(`
  ${AGREEING}
  go ahead|go for it|do (?:it|that|so)|let's (?:go|do it)|please do
  ${BESIDES}`);
const isThanks = only(`
  (?:many )?thanks?|thank (?:you|u)|thx|ty|cheers|much|a lot|again|for (?:that|this|now|the help|your help)
  (?:that|this|it)(?: is|'s)?|(?:looks|sounds|works|looking)|you(?: are|'re)(?: the best)?|lgtm
  good|great|nice|fine|perfect|lovely|cool|awesome|amazing|brilliant|excellent|wonderful|beautiful
  wow|super|neat|sweet|exactly|right|well done|good (?:job|work|bot|one)|nice (?:one|work)
  (?:i )?(?:love|like) (?:it|that|this|him|her)|got it|i see|ha(?:ha)+|lol|to me|for me|i'm happy|happy
  bye|goodbye|good night|see you(?: later)?|no problem|all good|ready
  ${AGREEING}|${BESIDES}`);
/**
 * Thanks are listed here too, for "no thanks": the bare "no" is missing from the list above, so
 * that line gets past isThanks and ends here.
 */
const isNo = only(`
  no+|nope|nah|not (?:now|yet|really|that|this)|never ?mind|don't|do not|wrong
  thanks?|thank you|forget (?:it|that|about it)|(?:i'd |i would )?rather not|leave it(?: as it is)?
  h+m+|u+m+|uh|wait|one (?:moment|second|sec)|let me (?:think|see)|idk|dunno|i don't know|(?:i'm )?not sure|no idea|whatever|anything
  ${BESIDES}`);

const ASKS =
  /^(?:who|whom|whose|what|when|where|which|why|how|is|are|am|was|were|do|does|did|has|have|had|can|could|will|would|should|shall|may|might|isn't|aren't|don't|doesn't|didn't|can't|won't)(?:'s|'re|'ll|'d)?\b/i;

const THUMB_UP = /👍|👌|🙏|❤|🎉|😀|😊|🙂|😍|🥰|😂|✅|💯|👏|:-?[)D]|<3/u;
const THUMB_DOWN = /👎|🙅|❌|:-?\(/u;

/**
 * The first match wins, so the order of the checks is part of the meaning: several lists share
 * phrases, and a plain "thanks" would pass as a no if isNo were asked first.
 */
export function mannerOf(text: string): Manner {
  const words = spoken(text);
  if (!/[\p{L}\p{N}]/u.test(words)) {
    // Asked before the thumb up, so a line with both counts as a no.
    if (THUMB_DOWN.test(words)) return 'no';
    if (THUMB_UP.test(words)) return 'thanks';
    return words.includes('?') ? 'question' : 'talk';
  }
  if (isHello(words)) return 'hello';
  if (isYes(words)) return 'yes';
  if (isThanks(words)) return 'thanks';
  if (isNo(words)) return 'no';
  // Has to come before readOrder, which knows "stop" as a verb like others.
  if (readStop(words) !== undefined) return 'stop';
  if (readOrder(words)) return 'order';
  // Orders are gone by now, so "Can you start?" doesn't end up here for its "can". Otherwise a
  // first word that asks is enough without a question mark, and so is a mark at the end, even in
  // "?!" or "?)".
  return ASKS.test(words) || /\?[\s)!]*$/.test(words) ? 'question' : 'talk';
}
