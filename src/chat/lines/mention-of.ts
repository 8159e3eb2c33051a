import { escapePattern } from '#common/texts/escape-pattern.ts';
import { NAME_END } from '#common/texts/mentions.ts';

/** The names that begin with the same characters. */
type Branch = { character: string; next: Map<string, Branch>; isName: boolean };

/**
 * Finds every "@" followed by one of the names, the longest that fits; nothing for no names.
 *
 * What names have in common is tried once: with one after the other, a message of nothing but "@"
 * would stop a server of thousands for seconds.
 */
export function mentionOf(names: readonly string[]): RegExp | undefined {
  if (!names.length) return;
  const root = branch('');
  for (const name of names) {
    let end = root;
    for (const character of name) {
      // The pattern takes any letter case.
      const key = character.toLowerCase();
      const next = end.next.get(key) ?? branch(character);
      end.next.set(key, next);
      end = next;
    }
    end.isName = true;
  }
  return new RegExp(`@${restOf(root)}${NAME_END}`, 'giu');
}

const branch = (character: string): Branch => ({ character, next: new Map(), isName: false });

function restOf({ next, isName }: Branch): string {
  const rests = [...next.values()].map((each) => escapePattern(each.character) + restOf(each));
  // "Ann Lee" is tried before "Ann".
  if (isName) rests.push('');
  return rests.length > 1 ? `(?:${rests.join('|')})` : rests.join('');
}
