/** How words in a step or a question are compared with those on the page. */
import { foldText } from '#weftkit/core/foundation/text/fold.ts';

export const fold = (text: string) => foldText(text.replace(/[ßẞ]/g, 'ss'));

/** The words alone, each between blanks: one text holds another by whole words if these do. */
export const wordsOf = (text: string) => ` ${fold(text)} `.replace(/[^\p{L}\p{N}]+/gu, ' ');

export function hasWords(text: string, words: string) {
  return words.trim() !== '' && wordsOf(text).includes(words);
}
