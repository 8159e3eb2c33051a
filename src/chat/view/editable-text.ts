import { NAME_END } from '#src/limits.ts';
import { escapePattern } from '#storybook/src/lib/escape-pattern.ts';
import { formatReference, parseReferences, sigilOf } from '#storybook/src/lib/references.ts';

/** A message's text for its author to change: "@Ada" stands there in place of the link to her. */
export function editableText(text: string) {
  const links = new Map<string, string[]>();
  const words = parseReferences(text)
    .map((piece) => {
      if (typeof piece === 'string') return piece;
      const link = formatReference(piece);
      const sigil = sigilOf(piece.kind);
      // Without a sign before it, a name couldn't be told from other words.
      if (!sigil) return link;
      const name = sigil + piece.label;
      links.set(name, [...(links.get(name) ?? []), link]);
      return name;
    })
    .join('')
    .trim();

  return {
    words,

    /** The changed words with their links, or null where nothing has changed. */
    textOf(changed: string): string | null {
      if (changed === words) return null;
      if (!links.size) return changed;
      const left = new Map([...links].map(([name, all]) => [name, [...all]]));
      const names = [...links.keys()].sort((one, other) => other.length - one.length);
      const pattern = new RegExp(`(?:${names.map(escapePattern).join('|')})${NAME_END}`, 'gu');
      return changed.replace(pattern, (name) => left.get(name)?.shift() ?? name);
    },
  };
}
