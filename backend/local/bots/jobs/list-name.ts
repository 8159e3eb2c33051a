/** What a bot's list is of, by the words of its job: "films", "shopping list". */
export type ListName = {
  all: string;
  /** "a film", where one can say so. */
  one: string;
  /** Whether somebody speaks of it. */
  isMeant(words: string): boolean;
};

const NO_THING =
  'a|an|the|all|our|my|your|we|you|us|me|it|them|him|her|this|that|these|those|what|who|where|when|why|how|which|whether|if|one|some|someone|somebody|something|everyone|everybody|everything|people|things|stuff|list|lists|track|score|an eye|eye|calm|quiet|cool|order|going|notes?|up|out|off|down|in|on|at|by|for|from|to|of|and|or|with|so|as|about|until|while|is|are|has|have|had|can|will|should|wants?|every|each|after|before|here|there|daily|please';
/**
 * One word that can name a thing. The `\b` after the refused words lets longer ones pass: “items”
 * isn't refused for its “it”.
 */
const WORD = `(?!(?:${NO_THING})\\b)\\p{L}[\\p{L}'’-]*`;
/**
 * One to three words, ending before the first refused one: “films we want to watch” gives “films”.
 */
const THINGS = `(${WORD}(?: ${WORD}){0,2})`;
const OUR =
  "(?:(?:all|the|a|an|our|my|your|some|new|good|nice|funny|everyone['’]s|people['’]s|which|what) )*";

/**
 * Tried in this order, and the first that matches wins. “Keep track of who borrowed which games”
 * fails the first two, as “who” and “track” are refused words, and the third finds “games”.
 */
const NAMED = [
  `\\b(?:lists?|collections?|logs?|records?|track|catalogues?|inventory) of ${OUR}${THINGS}`,
  `\\b(?:keep|collect|gather|save|store|remember|track|manage|organi[sz]e|count|know)s? ${OUR}${THINGS}`,
  `\\bwhich ${THINGS}`,
  `\\b(?:pick|choose|suggest|recommend|propose|find)s? ${OUR}${THINGS}`,
  `^${OUR}(${WORD}(?: ${WORD})?)(?= (?:list|collection|library|keeper|tracker)\\b)`,
  `^(?:our|my) ${THINGS}(?=\\.?$)`,
].map((pattern) => new RegExp(pattern, 'iu'));

/** Nothing for a bot whose job speaks of no list. */
export function listName(job: string): ListName | undefined {
  for (const pattern of NAMED) {
    const [, found] = pattern.exec(job) ?? [];
    if (found) return nameOf(found.toLowerCase());
  }
}

function nameOf(found: string): ListName {
  const last = found.split(' ').at(-1) ?? '';
  const isList = /^(?:list|collection|library)$/.test(last);
  const one = singular(found);
  // If `singular` changed the words, they were plural already and stay as they are; if not, they
  // are made plural. “films” stays “films” beside “a film”, while “movie” becomes “movies”.
  const all = isList || one !== found ? found : plural(found);
  // What `isMeant` looks for. “board games” gives “game”, found in “which game?” as well as in
  // “games”. Of “film library” it takes “film”, since people ask for the films and not for the
  // library.
  const stem = isList ? (found.split(' ')[0] ?? '') : singular(last);
  return {
    all,
    one: isList ? 'something' : `${/^[aeiou]/.test(one) ? 'an' : 'a'} ${one}`,
    isMeant: (words) => words.toLowerCase().includes(stem),
  };
}

/** Of these there is never just one, or more than one. */
const UNCOUNTED = /(?:music|food|homework|shopping|money|news|work|laundry|ss|us|is)$/;

/**
 * The order of the rules matters: “movies” has to lose just its “s” before the rule for “ies”
 * could make it “movy”, and “boxes” its “es” before the last rule could leave “boxe”.
 */
function singular(words: string): string {
  if (UNCOUNTED.test(words)) return words;
  if (/(?:mov|cook|zomb|self|rook|p|t)ies$/.test(words)) return words.slice(0, -1);
  if (words.endsWith('ies')) return `${words.slice(0, -3)}y`;
  if (/(?:ch|sh|x|ss|o)es$/.test(words)) return words.slice(0, -2);
  return words.endsWith('s') ? words.slice(0, -1) : words;
}

function plural(words: string): string {
  if (UNCOUNTED.test(words)) return words;
  // Only after a consonant: “story” gives “stories”, but “birthday” gives “birthdays”.
  if (/[^aeiou]y$/.test(words)) return `${words.slice(0, -1)}ies`;
  return /(?:ch|sh|x|s)$/.test(words) ? `${words}es` : `${words}s`;
}
