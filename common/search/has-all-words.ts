import { plainLetters } from '#common/search/plain-letters.ts';

const WORD = /[\p{L}\p{M}\p{N}]+/gu;

/** These put no blanks between their words, so a word is sought wherever it stands. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

const wordsOf = (text: string): string[] => plainLetters(text).match(WORD) ?? [];

/** Whether a text has every word of the query; the last may only have begun, since people still type. */
export function hasAllWords(text: string, query: string): boolean {
  const sought = wordsOf(query);
  if (!sought.length) return true;
  const last = sought.length - 1;
  const plain = plainLetters(text);
  const words = new Set(plain.match(WORD));
  return sought.every((word, index) => {
    if (words.has(word)) return true;
    if (UNSPACED.test(word)) return plain.includes(word);
    return index === last && [...words].some((each) => each.startsWith(word));
  });
}
