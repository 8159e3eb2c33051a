/** Which letters of a text answer a search, for lists that highlight them. */
import { plainLetters } from '#common/search/plain-letters.ts';

/** Positions in the text, `end` behind the last letter. */
type MatchRange = { readonly start: number; readonly end: number };
export type MatchSegment = { readonly text: string; readonly match: boolean };
export type MatchMode = 'startsWith' | 'contains' | 'fuzzy';

const SEPARATORS = new Set(' -_/.:,()[]@#');

export function matchRanges(text: string, query: string, mode: MatchMode): MatchRange[] {
  const needle = plainLetters(query.trim());
  if (!needle) return [];
  const { plain, places } = readLetters(text);
  const ranges = rangesIn(plain, needle, mode);
  if (!places) return ranges;
  const placeOf = (at: number) => places[at] ?? text.length;
  return ranges.map(({ start, end }) => ({ start: placeOf(start), end: placeOf(end) }));
}

const ASCII = /^\p{ASCII}*$/u;

/** A text in plain letters and, where it isn't as long, the place in it of each of them. */
function readLetters(text: string): { plain: string; places?: number[] } {
  if (ASCII.test(text)) return { plain: text.toLowerCase() };
  let plain = '';
  const places: number[] = [];
  let at = 0;
  for (const letter of text) {
    plain += plainLetters(letter);
    while (places.length < plain.length) places.push(at);
    at += letter.length;
  }
  return { plain, places };
}

function rangesIn(haystack: string, needle: string, mode: MatchMode): MatchRange[] {
  if (mode === 'startsWith') {
    const start = leadingSpaces(haystack);
    return haystack.startsWith(needle, start) ? [rangeAt(start, needle)] : [];
  }
  const first = haystack.indexOf(needle);
  if (mode === 'contains') return first < 0 ? [] : [rangeAt(first, needle)];
  if (first < 0) return letterRanges(haystack, needle);
  return [rangeAt(wordStart(haystack, needle, first), needle)];
}

/** The needle's letters in their order, with anything between them; none unless all are there. */
export function letterRanges(haystack: string, needle: string): MatchRange[] {
  const ranges: { start: number; end: number }[] = [];
  let from = 0;
  for (const letter of needle) {
    if (letter === ' ') continue;
    const start = haystack.indexOf(letter, from);
    if (start < 0) return [];
    from = start + letter.length;
    const last = ranges.at(-1);
    if (last?.end === start) last.end = from;
    else ranges.push({ start, end: from });
  }
  return ranges;
}

/** The text cut where matches begin and end. The ranges are in order and don't overlap. */
export function matchSegments(text: string, ranges: readonly MatchRange[]): MatchSegment[] {
  const segments: MatchSegment[] = [];
  let from = 0;
  for (const { start, end } of ranges) {
    if (start > from) segments.push({ text: text.slice(from, start), match: false });
    segments.push({ text: text.slice(start, end), match: true });
    from = end;
  }
  if (from < text.length || !segments.length) {
    segments.push({ text: text.slice(from), match: false });
  }
  return segments;
}

/** How many characters before the text itself show nothing. */
export function leadingSpaces(text: string): number {
  let count = 0;
  while (text.charCodeAt(count) <= 32) count++;
  return count;
}

const rangeAt = (start: number, needle: string) => ({ start, end: start + needle.length });

/** The first place where the needle begins a word, else `first`. */
export function wordStart(haystack: string, needle: string, first: number): number {
  for (let at = first; at >= 0; at = haystack.indexOf(needle, at + 1)) {
    if (startsWord(haystack, at)) return at;
  }
  return first;
}

export const startsWord = (text: string, at: number) =>
  at === 0 || SEPARATORS.has(text.charAt(at - 1));
