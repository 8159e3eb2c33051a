/**
 * How well a text answers what somebody typed in a hurry, from 0 for not at all to 1.
 *
 * The same text beats one that begins so, then a word that begins so, then the letters inside a word,
 * and last the letters with others between them. Within a kind, less text beside the match wins.
 */
import { plainLetters } from '#common/search/plain-letters.ts';
import { startsWord, wordStart } from '#weftkit/core/foundation/text/match.ts';

// A keyword is what an item is also called.
const KEYWORD_WEIGHT = 0.95;

export function fuzzyScore(text: string, query: string): number {
  const needle = normalize(query);
  if (!needle) return 1;
  const haystack = normalize(text);
  if (haystack === needle) return 1;

  const first = haystack.indexOf(needle);
  if (first < 0) return lettersScore(haystack, needle);
  // Never as much as lies between two kinds.
  const coverage = (0.09 * needle.length) / haystack.length;
  if (first === 0) return 0.9 + coverage;
  const inWord = !startsWord(haystack, wordStart(haystack, needle, first));
  return (inWord ? 0.6 : 0.75) + coverage;
}

/** The score of a list's item: that of its label or of a keyword, whichever answers better. */
export function fuzzyFilter(
  item: { readonly label: string; readonly keywords?: readonly string[] | undefined },
  query: string,
): number {
  let best = fuzzyScore(item.label, query);
  for (const keyword of item.keywords ?? []) {
    best = Math.max(best, fuzzyScore(keyword, query) * KEYWORD_WEIGHT);
  }
  return best;
}

const normalize = (text: string) => plainLetters(text).trim();

/** Letters at the start of a word, and letters beside each other, are most likely what was meant. */
function lettersScore(haystack: string, needle: string) {
  let letters = 0;
  let bonus = 0;
  let from = 0;
  for (const letter of needle) {
    if (letter === ' ') continue;
    const at = haystack.indexOf(letter, from);
    if (at < 0) return 0;
    if (startsWord(haystack, at)) bonus++;
    if (letters && at === from) bonus++;
    letters++;
    from = at + letter.length;
  }
  return 0.1 + (0.4 * bonus) / (2 * letters);
}
