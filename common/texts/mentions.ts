import { escapePattern } from '#common/texts/escape-pattern.ts';

/** The end of a name in a pattern: "@Ann" is in neither "@Anna" nor "@Ann.b", but in "Hi @Ann." */
export const NAME_END = String.raw`(?!\.?[\p{L}\p{N}_-])`;

/** Whether a text calls somebody by their account name, in any letter case. */
export function mentions(name: string, text: string): boolean {
  // The name in a reference carries a backslash where a mark would be read.
  const words = text.replaceAll('\\_', '_');
  return words.includes('@') && new RegExp(`@${escapePattern(name)}${NAME_END}`, 'iu').test(words);
}
