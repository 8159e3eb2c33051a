import { NAME_END } from '#src/limits.ts';
import { escapePattern } from '#storybook/src/lib/escape-pattern.ts';
import { formatReference, parseReferences, sigilOf } from '#storybook/src/lib/references.ts';
import { textDiff } from '#weftkit/core/foundation/text/text-diff.ts';

/** A name in the words, and the link that it stands for. */
type Named = { at: number; name: string; link: string };

/** A message's text for its author to change: "@Ada" stands there in place of the link to her. */
export function editableText(text: string) {
  const links: Named[] = [];
  let words = '';
  for (const piece of parseReferences(text.trim())) {
    const link = typeof piece === 'string' ? piece : formatReference(piece);
    const sigil = typeof piece === 'string' ? '' : sigilOf(piece.kind);
    // Without a sign before it, a name couldn't be told from other words.
    if (typeof piece === 'string' || !sigil) {
      words += link;
      continue;
    }
    const name = sigil + piece.label;
    links.push({ at: words.length, name, link });
    words += name;
  }

  return {
    words,

    /** The changed words with their links, or null where nothing has changed. */
    textOf(changed: string): string | null {
      if (changed.trim() === words.trim()) return null;
      if (!links.length) return changed;
      const names = [...new Set(links.map(({ name }) => name))];
      names.sort((one, other) => other.length - one.length);
      const pattern = new RegExp(`(?:${names.map(escapePattern).join('|')})${NAME_END}`, 'gu');

      const { range, inserted } = textDiff(words, changed);
      /** Where a name stood before, unless it was written or moved since. */
      const placeOf = (name: string, at: number) => {
        if (at + name.length <= range.start) return at;
        const behind = at - range.start - inserted.length;
        return behind < 0 ? undefined : range.end + behind;
      };
      const kept = new Set(
        Array.from(changed.matchAll(pattern), ({ 0: name, index }) => placeOf(name, index)),
      );
      const left = links.filter(({ at }) => !kept.has(at));
      return changed.replace(pattern, (name, at: number) => {
        const place = placeOf(name, at);
        if (place !== undefined) {
          return links.find((one) => one.at === place && one.name === name)?.link ?? name;
        }
        const next = left.findIndex((one) => one.name === name);
        return next < 0 ? name : (left.splice(next, 1)[0]?.link ?? name);
      });
    },
  };
}
