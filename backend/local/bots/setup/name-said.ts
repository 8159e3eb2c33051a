const THE_BOT = '(?:it|him|her|them|(?:the|this|that) bot)';
const QUOTED = `["“']([^"“”'\\n]{1,60})["”']`;
const WORD = String.raw`[^\s"”.,!?;:]+`;

/** "Call it out", "call it a day" and "name it after a tree" name nothing. */
const NO_NAME =
  'out|off|up|in|on|at|by|to|for|from|if|as|after|before|when|whenever|whatever|something|anything|an?|every|each|again|back|like|with|and|or|but|so|please|pls|plz|thx|thanks|instead|then';
const NAME = `(?!(?:${NO_NAME})\\b)${WORD}`;

/** "named Otis": what isn't quoted is one word. */
export const WITH_NAME = `(?:called|named) (?:${QUOTED}|(${NAME}))`;

const BEFORE =
  "(?:(?:and|but|so|please|also|then|maybe|no|ok|yes|let['’]?s|i(?:['’]d| would) (?:like|rather|want) to|can you|could you|you can)[\\s,]+)*";
const CALLS = [
  `(?:re)?name ${THE_BOT}(?: to| as)?`,
  `call ${THE_BOT}`,
  '(?:change |make )?(?:its|his|her|the) name(?: is| should be| shall be| will be| to|(?=:))',
  "it(?:['’]s| is| should be) (?:called|named)",
  'name(?=:)',
].join('|');
const AFTER =
  '(?: instead| please| pls| plz| thx| thanks| then| from now on)?(?=$|[.,!?;]| and\\b| but\\b)[\\s.,!?;]*(?:(?:and|please)\\b ?)?';

const CALLED = new RegExp(
  `^${BEFORE}(?:${CALLS})[\\s:]+(?:${QUOTED}|(${NAME}(?: ${NAME}){0,2}))${AFTER}`,
  'iu',
);
/** Within a sentence, a name that isn't quoted has a capital. */
const ENDS_CALLED = new RegExp(
  `(?:,| -| –)?(?: and| then)? (?:call|name) ${THE_BOT} (?:${QUOTED}|(\\p{Lu}${WORD}(?: \\p{Lu}${WORD})?))[\\s.!]*$`,
  'u',
);

/** The name that a sentence gives a bot, and what else it says. */
export function nameSaid(text: string): { name?: string; rest: string } {
  const found = CALLED.exec(text) ?? ENDS_CALLED.exec(text);
  const name = found?.[1] ?? found?.[2];
  if (!found || !name) return { rest: text };
  return { name: name.trim(), rest: text.replace(found[0], '') };
}
