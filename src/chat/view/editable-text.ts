import { escapePattern } from '#common/texts/escape-pattern.ts';
import { NAME_END } from '#common/texts/mentions.ts';
import { formatReference, parseReferences, sigilOf } from '#common/texts/references.ts';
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
      const { named, left, isTouched } = follow(links, words, changed);
      for (const { 0: name, index: at } of changed.matchAll(patternOf(links, words))) {
        const next = left.findIndex((one) => one.name === name);
        // Elsewhere, the same name stood there without a link.
        if (next < 0 || !isTouched(at, name)) continue;
        const [link] = left.splice(next, 1) as [Named];
        // "@Ada Lee" may have grown out of "@Ada".
        const inside = named.findIndex((one) => one.at >= at && one.at < at + name.length);
        if (inside >= 0) left.push(...named.splice(inside, 1));
        named.push({ ...link, at });
      }
      return withLinks(changed, named);
    },
  };
}

/** Finds the names again that nobody changed; the links of the others are `left`. */
function follow(links: readonly Named[], words: string, changed: string) {
  const { range, inserted } = textDiff(words, changed);
  const moved = changed.length - words.length;
  const named: Named[] = [];
  const left: Named[] = [];
  for (const link of links) {
    const end = link.at + link.name.length;
    // Only a new letter behind it makes another name of it: some scripts put no blanks between words.
    const runsOn = end === range.start && endsName(words, end) && !endsName(changed, end);
    if (end <= range.start && !runsOn) named.push(link);
    else if (link.at >= range.end) named.push({ ...link, at: link.at + moved });
    else left.push(link);
  }
  const isTouched = (at: number, name: string) =>
    at + name.length > range.start && at < range.start + inserted.length;
  return { named, left, isTouched };
}

const endsName = (text: string, at: number) => new RegExp(`^${NAME_END}`, 'u').test(text.slice(at));

function patternOf(links: readonly Named[], words: string) {
  const names = links
    .toSorted((one, other) => other.name.length - one.name.length)
    .map(({ at, name }) => {
      const end = endsName(words, at + name.length) ? NAME_END : '';
      return escapePattern(name) + end;
    });
  return new RegExp(names.join('|'), 'gu');
}

function withLinks(words: string, named: readonly Named[]) {
  let text = '';
  let read = 0;
  for (const { at, name, link } of named.toSorted((one, other) => one.at - other.at)) {
    text += words.slice(read, at) + link;
    read = at + name.length;
  }
  return text + words.slice(read);
}
