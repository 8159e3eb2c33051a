import { spoken } from '#backend/local/orders/spoken.ts';

export type Order = {
  /** What is to be done: "start". */
  verb: string;
  /** And with what: "the poster". */
  what: string;
};

/** What people begin an order with. "Can you start?" is one, "Can we start?" is none. */
const POLITE =
  /^(?:(?:(?:hi|hello|hey|ok|okay|yes|great|thanks|so|and|then|now|next|first|also|just|please|pls|kindly|well|alright)(?=[\s,.!:])|(?:can|could|would|will) you\b|(?:i|we) (?:want|need|would like|'d like) you to\b|i'd like you to\b|we'd like you to\b|you (?:should|can|could|may|must|have to)\b|go (?:ahead )?and\b|be so kind and\b)[\s,.!:]*)+/i;

const VERBS = new Set(
  `act add agree announce answer archive arrange ask assign attach be begin book bring build buy
  calculate call cancel catch change chase check choose clean clear close collect compare compile
  congratulate connect continue convert cook copy correct count create cut decide delete deploy
  describe design discuss do document download draft draw edit empty encourage end estimate explain
  export fetch fill find finish fix follow forget format forward gather generate get give go greet
  handle help hide hold import improve inform insert install invite join keep know learn leave lend
  let list listen look maintain make manage mark measure mention merge message moderate monitor move
  mute name note notify offer open order organise organize paint pause pick pin plan play polish post
  prepare press print propose protect publish pull put quiz read recommend record refactor reject
  release remember remind remove rename repair repeat replace reply report research reserve reset
  respond restart restore resume return review rewrite roll run save say schedule search sell send set
  share show sing solve sort speak start stop store strike study suggest sum summarise
  summarize support switch take talk teach tell test thank think tidy track train transcribe translate
  try turn undo unpin update upload use vote wait wake warn watch welcome wipe wish work wrap write`.split(
    /\s+/,
  ),
);

/** Reads a line that tells somebody to do something: nothing for what is said besides. */
export function readOrder(text: string): Order | undefined {
  const words = withoutPoliteness(spoken(text));
  const [, verb = '', what = ''] = /^([a-z]+)(?![\p{L}\p{N}'])[\s:,]*(.*)$/isu.exec(words) ?? [];
  if (!VERBS.has(verb.toLowerCase())) return;
  if (/^do (?:i|you|we|they|people)\b/i.test(words)) return;
  // "Test results are in", "Work was fine": things that are called like it.
  if (/^(?:\S+\s+)?(?:is|are|was|were|has|have|had|went|will|looks?|seems?)\b/i.test(what)) return;
  return { verb: verb.toLowerCase(), what: withoutPlease(what) };
}

export const withoutPoliteness = (words: string): string => words.replace(POLITE, '');

/** What people say besides, at the end. */
export const withoutPlease = (words: string): string =>
  words.replace(/(?:[\s.!?,]|\b(?:please|pls|thanks|thank you|right now|now)\b)+$/i, '');
