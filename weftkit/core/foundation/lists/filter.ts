/** What a query leaves of a list, and in which order. */
import type { AttributeParser } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  isGroup,
  isSeparator,
  type ListData,
  type ListDataEntry,
  type ListGroup,
  type ListItem,
  type ListSeparator,
  toListItem,
} from '#weftkit/core/foundation/lists/list-data.ts';
import type {
  Filtering,
  ListFilter,
  ListFilterFunction,
  Searched,
} from '#weftkit/core/foundation/lists/listbox-types.ts';
import { foldText } from '#weftkit/core/foundation/text/fold.ts';
import { leadingSpaces } from '#weftkit/core/foundation/text/match.ts';

type Scored<Entry> = { readonly entry: Entry; readonly score: number };
/**
 * `separator` is the one that stood before the entry in the data, and is missing for the first
 * entry kept.
 */
type Kept = Scored<ListDataEntry> & { readonly separator: ListSeparator | undefined };

/** An option that names one of `modes`, or turns filtering off. */
export const filterAttribute =
  <Mode extends string>(
    modes: readonly Mode[],
    fallback: Mode,
  ): AttributeParser<Mode | ListFilterFunction | false | undefined> =>
  (text) => {
    if (text === null) return undefined;
    if (text === 'false') return false;
    return modes.find((mode) => mode === text) ?? fallback;
  };

/** Above 0, the item stays. */
export function itemScore(item: Searched, query: string, filter: ListFilter | undefined): number {
  if (!filters(query, filter)) return 1;
  if (typeof filter === 'function') {
    const answer = filter(item, query);
    if (typeof answer !== 'number') return answer ? 1 : 0;
    // `answer || 0` turns NaN into 0, since `Math.max` would let it through and it would upset the
    // sorting in `rankData`. A negative score becomes 0 too, so -2 drops the item just as `false`
    // does.
    return Math.max(0, answer || 0);
  }
  const matches = (text: string) => textMatches(text, query, filter);
  return matches(item.label) || item.keywords?.some(matches) ? 1 : 0;
}

export const itemMatches: Filtering['matches'] = (item, query, filter) =>
  itemScore(item, query, filter) > 0;

export function textMatches(text: string, query: string, mode: 'contains' | 'startsWith'): boolean {
  const needle = foldText(query.trim());
  const folded = foldText(text);
  // Spaces in front of the text are skipped. They are counted in the folded text, because that is
  // the one compared.
  return mode === 'startsWith'
    ? folded.startsWith(needle, leadingSpaces(folded))
    : folded.includes(needle);
}

/** Groups keep what matches of them, and a separator stands only between two entries. */
export function filterData(
  data: ListData,
  query: string,
  filter: ListFilter | undefined,
  { rank = false } = {},
): ListData {
  // Hands back the very same list, so its separators stay even at the ends or side by side, and
  // `rank` changes nothing.
  if (!filters(query, filter)) return data;
  if (rank) return rankData(data, query, filter);
  const matches = (item: string | ListItem) => itemMatches(toListItem(item), query, filter);
  return withSeparators(
    keep(data, (entry) => {
      if (!isGroup(entry)) return matches(entry) ? { entry, score: 1 } : undefined;
      // Only the items are tested, not the group itself, and with none left the group goes as
      // well. The spread makes a new group, so the caller's data keeps all its items.
      const items = entry.items.filter(matches);
      return items.length ? { entry: { ...entry, items }, score: 1 } : undefined;
    }),
  );
}

/** As `filterData`, with the best first. A group goes where its best item belongs. */
export function rankData(data: ListData, query: string, filter: ListFilter | undefined): ListData {
  const scoreOf = (item: string | ListItem) => itemScore(toListItem(item), query, filter);
  const kept = keep(data, (entry) => {
    if (!isGroup(entry)) return { entry, score: scoreOf(entry) };
    const items = bestFirst(entry.items.map((item) => ({ entry: item, score: scoreOf(item) })));
    const matching = items.filter(({ score }) => score > 0);
    const group = { ...entry, items: matching.map((item) => item.entry) };
    // With scores 0, 3 and 1 the group keeps the items of 3 and 1, scores 3 itself, and so goes
    // before a single item of 2. With no match it scores 0, and `keep` drops it.
    return { entry: group, score: matching[0]?.score ?? 0 };
  });
  // Sorting gives a new array of the same objects, so comparing by identity tells whether an entry
  // moved. Scores 3, 1 keep their separators; 1, 3 swap and lose them.
  const ranked = bestFirst(kept);
  // Separators divide what was beside each other.
  return ranked.some((entry, index) => entry !== kept[index])
    ? ranked.map(({ entry }) => entry)
    : withSeparators(kept);
}

const filters = (
  query: string,
  filter: ListFilter | undefined,
): filter is Exclude<ListFilter, false> => !!filter && query.trim() !== '';

/** What `score` gives more than 0 for, each with the separator before it. */
function keep(
  data: ListData,
  score: (entry: string | ListItem | ListGroup) => Scored<ListDataEntry> | undefined,
): Kept[] {
  const kept: Kept[] = [];
  let separator: ListSeparator | undefined;
  for (const entry of data) {
    if (isSeparator(entry)) {
      // A later separator replaces one still waiting: when B falls out of A, s1, B, s2, C, what
      // stays is A, s2, C.
      separator = entry;
      continue;
    }
    const scored = score(entry);
    if (!scored || scored.score <= 0) continue;
    // The first kept entry takes no separator, and one after the last is never pushed, so none
    // stands at either end.
    kept.push({ ...scored, separator: kept.length ? separator : undefined });
    separator = undefined;
  }
  return kept;
}

const withSeparators = (kept: readonly Kept[]): ListDataEntry[] =>
  kept.flatMap(({ entry, separator }) => (separator ? [separator, entry] : [entry]));

/** Equal scores stay in the order of the data. */
const bestFirst = <Entry extends Scored<unknown>>(entries: readonly Entry[]): Entry[] =>
  entries.toSorted((a, b) => b.score - a.score);
