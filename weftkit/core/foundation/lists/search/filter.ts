/** What a query leaves of a list, and in which order. */
import { plainLetters } from '#common/search/plain-letters.ts';
import type { AttributeParser } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  isGroup,
  isSeparator,
  type ListData,
  type ListDataEntry,
  type ListItem,
  type ListSeparator,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type {
  Filtering,
  ListFilter,
  ListFilterFunction,
  Searched,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { leadingSpaces } from '#weftkit/core/foundation/text/match.ts';

type Scored<Entry> = { readonly entry: Entry; readonly score: number };
/**
 * `separator` is the line that stood before the entry in the data, kept at its side until it is
 * known whether the order holds.
 */
type Kept = Scored<ListDataEntry> & { readonly separator: ListSeparator | undefined };

/** An option that names one of `modes`, or turns filtering off. */
export const filterAttribute =
  <Mode extends string>(
    modes: readonly Mode[],
    fallback: Mode,
  ): AttributeParser<Mode | ListFilterFunction | false | undefined> =>
  (text) => {
    // A missing attribute gives undefined, which differs from an explicit "false". An unknown name
    // gives the fallback instead of failing.
    if (text === null) return undefined;
    if (text === 'false') return false;
    return modes.find((mode) => mode === text) ?? fallback;
  };

/** Above 0, the item stays. */
export function itemScore(item: Searched, query: string, filter: ListFilter | undefined): number {
  // Without a filter or a query every item scores 1 and so stays.
  if (!filters(query, filter)) return 1;
  if (typeof filter === 'function') {
    const answer = filter(item, query);
    if (typeof answer !== 'number') return answer ? 1 : 0;
    // `answer || 0` catches NaN, which `Math.max` would pass on. A filter that answers -3 gives 0,
    // and one that answers 0.4 keeps its 0.4.
    return Math.max(0, answer || 0);
  }
  const matches = (text: string) => textMatches(text, query, filter);
  // Label and keywords are tried one by one, never joined: "one fir" doesn't match the label "One"
  // with the keyword "first".
  return matches(item.label) || item.keywords?.some(matches) ? 1 : 0;
}

export const itemMatches: Filtering['matches'] = (item, query, filter) =>
  itemScore(item, query, filter) > 0;

export function textMatches(text: string, query: string, mode: 'contains' | 'startsWith'): boolean {
  // Both sides go through `plainLetters`, and the leading spaces are counted in the converted
  // text, so that the index fits the string it is used on.
  const needle = plainLetters(query.trim());
  const plain = plainLetters(text);
  return mode === 'startsWith'
    ? plain.startsWith(needle, leadingSpaces(plain))
    : plain.includes(needle);
}

/**
 * What matches, in the order of the data or, with `rank`, the best first. Groups keep what matches of
 * them, and go where their best item belongs.
 */
export function filterData(
  data: ListData,
  query: string,
  filter: ListFilter | undefined,
  { rank = false } = {},
): ListData {
  // Hands back the same object, so callers can tell by identity that nothing was filtered.
  if (!filters(query, filter)) return data;
  const inOrder = rank ? bestFirst : <Entry>(entries: Entry[]) => entries;
  const scoreAll = (items: readonly (string | ListItem)[]) => {
    const scored: Scored<string | ListItem>[] = [];
    for (const entry of items) {
      const score = itemScore(toListItem(entry), query, filter);
      if (score > 0) scored.push({ entry, score });
    }
    return inOrder(scored);
  };

  const kept: Kept[] = [];
  let separator: ListSeparator | undefined;
  const keep = (entry: ListDataEntry, score: number) => {
    // A separator waits here for the next kept entry. Before the first one it is dropped, of
    // several in a row the last wins, and one at the end is never attached.
    kept.push({ entry, score, separator: kept.length ? separator : undefined });
    separator = undefined;
  };
  for (const entry of data) {
    if (isSeparator(entry)) {
      separator = entry;
    } else if (isGroup(entry)) {
      const items = scoreAll(entry.items);
      const [best] = items;
      // Without a match `best` is undefined and the group goes, heading and all. With `rank` the
      // first item has the highest score, which then places the group. The spread leaves the
      // caller's group unchanged.
      if (best) keep({ ...entry, items: items.map((item) => item.entry) }, best.score);
    } else {
      const score = itemScore(toListItem(entry), query, filter);
      if (score > 0) keep(entry, score);
    }
  }

  // `bestFirst` returns the same entry objects in a new array, so comparing by identity finds any
  // move. Scores of 0.9, 0.5, 0.5 keep their separators, while 0.5, 0.9 lose them.
  const ordered = inOrder(kept);
  // Separators divide what was beside each other.
  return ordered.some((entry, index) => entry !== kept[index])
    ? ordered.map(({ entry }) => entry)
    : withSeparators(kept);
}

const filters = (
  query: string,
  filter: ListFilter | undefined,
): filter is Exclude<ListFilter, false> => !!filter && query.trim() !== '';

function withSeparators(kept: readonly Kept[]): ListDataEntry[] {
  const data: ListDataEntry[] = [];
  for (const { entry, separator } of kept) {
    if (separator) data.push(separator);
    data.push(entry);
  }
  return data;
}

/** Equal scores stay in the order of the data. Of thousands, most share theirs with many others. */
function bestFirst<Entry extends Scored<unknown>>(entries: Entry[]): Entry[] {
  // Collects entries by score, so that only the distinct scores need sorting. From a: 0.5, b: 1,
  // c: 0.5 come the scores 1 and 0.5, and the result is b, a, c.
  const byScore = new Map<number, Entry[]>();
  for (const entry of entries) {
    const equals = byScore.get(entry.score);
    if (equals) equals.push(entry);
    else byScore.set(entry.score, [entry]);
  }
  const scores = [...byScore.keys()].sort((a, b) => b - a);
  return scores.flatMap((score) => byScore.get(score) ?? []);
}
