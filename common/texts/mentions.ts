import { escapePattern } from '#common/texts/escape-pattern.ts';
import { parseReferences } from '#common/texts/references.ts';

/** The end of a name in a pattern: "@Ann" is in neither "@Anna" nor "@Ann.b", but in "Hi @Ann." */
export const NAME_END = String.raw`(?!\.?[\p{L}\p{N}_-])`;

/**
 * Whether a text calls somebody by their account name, in any letter case. Bots and people may share a name:
 * with their `id`, who was picked in place of them doesn't count.
 */
export function mentions(name: string, text: string, id?: string): boolean {
  const call = new RegExp(`@${escapePattern(name)}${NAME_END}`, 'iu');
  // The name in a reference carries a backslash where a mark would be read.
  const calls = (words: string) => words.includes('@') && call.test(words.replaceAll('\\_', '_'));
  if (id === undefined || !calls(text)) return calls(text);
  return parseReferences(text).some((piece) =>
    typeof piece === 'string' ? calls(piece) : piece.id === id,
  );
}
