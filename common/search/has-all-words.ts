import { plainLetters } from '#common/search/plain-letters.ts';

const WORD = /[\p{L}\p{M}\p{N}]+/gu;

/** These put no blanks between their words, so a word is sought wherever it stands. */
const UNSPACED =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;

const wordsOf = (text: string): string[] => plainLetters(text).match(WORD) ?? [];

/** A text as it is searched, for whoever searches the same one again and again. */
export type ReadText = { plain: string; words: ReadonlySet<string> };

export function readText(text: string): ReadText {
  const plain = plainLetters(text);
  return { plain, words: new Set(plain.match(WORD)) };
}

/** Whether a text has every word of the query; the last may only have begun, since people still type. */
export const hasAllWords = (text: string, query: string): boolean =>
  findsAllWords([readText(text)], query);

/** The same for texts that count as one. */
export function findsAllWords(texts: readonly ReadText[], query: string): boolean {
  const sought = wordsOf(query);
  const last = sought.length - 1;
  return sought.every((word, index) =>
    texts.some(({ plain, words }) => {
      if (words.has(word)) return true;
      if (UNSPACED.test(word)) return plain.includes(word);
      return index === last && beginsOne(words, word);
    }),
  );
}

function beginsOne(words: ReadonlySet<string>, start: string): boolean {
  for (const word of words) if (word.startsWith(start)) return true;
  return false;
}
