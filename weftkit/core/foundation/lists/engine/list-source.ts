/** The data of a list: all of its options, and those that the query leaves. */
import {
  flattenData,
  type ListboxEntry,
  type ListData,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import type {
  Filtering,
  ListFilter,
  VisibleData,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { whileSame } from '#weftkit/core/foundation/lists/engine/while-same.ts';

type Source = VisibleData & { readonly byKey: ReadonlyMap<string, ListboxEntry> };

export type SourceConfig = {
  /** Nothing where the items are rendered without data. */
  readonly items?: () => ListData | undefined;
  /** Shown instead while nothing is typed: what was chosen lately, say. */
  readonly emptyItems?: () => ListData | undefined;
  readonly showEmpty?: () => boolean;
  readonly toKey: (value: unknown) => string;
  readonly query?: () => string;
  readonly filter?: () => ListFilter | undefined;
  /** Whether the best come first. */
  readonly rank?: () => boolean;
};

export function createListSource(config: SourceConfig, filtering: Filtering) {
  const query = () => config.query?.() ?? '';
  const filter = () => config.filter?.();
  const rank = () => config.rank?.() ?? false;
  const showsEmpty = () => config.showEmpty?.() ?? query().trim() === '';

  const read = (data: ListData | undefined): Source | undefined => {
    if (!data) return undefined;
    const entries = flattenData(data, config.toKey);
    return { data, entries, byKey: new Map(entries.map((entry) => [entry.key, entry])) };
  };
  const readItems = whileSame(read);
  const readEmpty = whileSame(read);
  const all = () => readItems(config.items?.());
  const empty = () => readEmpty(config.emptyItems?.());

  const filtered = whileSame(
    (source: Source, text: string, by: ListFilter | undefined, ranks: boolean): VisibleData => {
      const data = filtering.data(source.data, text, by, { rank: ranks });
      if (data === source.data) return source;
      return { data, entries: flattenData(data, config.toKey, source.byKey) };
    },
  );

  return {
    query,
    filter,
    all,
    empty,
    visible() {
      const source = (all() && showsEmpty() && empty()) || all();
      return source && filtered(source, query(), filter(), rank());
    },
    find: (key: string) => all()?.byKey.get(key) ?? empty()?.byKey.get(key),
    /** While these stay the same, so does the answer to the query. */
    inputs: () => [
      query(),
      filter(),
      config.items?.(),
      config.emptyItems?.(),
      showsEmpty(),
      rank(),
    ],
  };
}
