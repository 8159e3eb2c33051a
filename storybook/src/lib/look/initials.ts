const graphemes = new Intl.Segmenter(undefined, { granularity: 'grapheme' });
const LETTER = /[\p{L}\p{N}]/u;
/** Arabic letters would join to the beginning of a word. */
const APART = '\u200c';

/** "AL" for Ada Lovelace; a name without a letter gives its first character. */
export function initials(name: string): string {
  const firsts = name
    .split(/\s+/)
    .map((word) => [...graphemes.segment(word)].find(({ segment }) => LETTER.test(segment)))
    .filter((first) => first !== undefined);
  const chosen = firsts.length > 1 ? [firsts[0], firsts.at(-1)] : firsts;
  const joins = chosen.some((first) => /\p{Script=Arabic}/u.test(first?.segment ?? ''));
  const letters = chosen.map((first) => first?.segment).join(joins ? APART : '');
  if (letters) return letters.toLocaleUpperCase();
  const [first] = graphemes.segment(name.trim());
  return first?.segment ?? '';
}
