/**
 * A text field over a list of options, one of them highlighted: what a command palette and the search
 * fields of lists have in common.
 *
 * The owner holds the query, the options and the highlight. This keeps the highlight where a person
 * would look for it while all three change.
 */
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { activeDescendant } from '#weftkit/core/foundation/lists/engine/highlight.ts';
import { itemKey, type ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { listStep } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import {
  createFilteredListbox,
  type ListboxConfig,
} from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import type {
  ItemProps,
  ListboxEngine,
  ListFilter,
  ListState,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { keepListing } from '#weftkit/core/foundation/lists/engine/listing.ts';
import { matchMode } from '#weftkit/core/foundation/lists/parts/item-text.ts';
import {
  type Announcement,
  announceResults,
} from '#weftkit/core/foundation/lists/search/announce-results.ts';
import { createLoadMore } from '#weftkit/core/foundation/lists/search/load-more.ts';
import { fuzzyFilter } from '#weftkit/core/foundation/text/fuzzy.ts';

export type AutocompleteState = ListState & {
  /** Absent where the list is always there. */
  open?: boolean;
  /** Whether a screen reader's cursor brought the focus into the list. */
  focusInList?: boolean;
  status: string;
  /** Grows when options come and go. */
  mounts: number;
  /** Whether the options have been rendered, so that none means none. */
  settled: boolean;
};

type AutocompleteOptions = {
  readonly loop?: boolean | undefined;
  readonly onLoadMore?: (() => void) | undefined;
  readonly announcement?: Announcement | undefined;
};

type AutocompleteFilter = ListFilter | 'fuzzy';

/** Why the highlight moves; no reason where the options have only just come. */
type HighlightCause = {
  readonly reason?: string | undefined;
  readonly event?: Event | undefined;
};

type AutocompleteConfig = Pick<ListboxConfig, 'onHighlight' | 'container' | 'scrollRoot'> & {
  query(): string;
  /** Nothing where the options are rendered without data. */
  items(): ListData | undefined;
  /** Shown instead while nothing is typed. */
  emptyItems(): ListData | undefined;
  filter(): AutocompleteFilter | undefined;
  /** When the best option is highlighted by itself. */
  autoHighlight(): 'always' | 'typing' | false;
  /** Moves the highlight as the owner does it. */
  highlight(key: string | null, cause: HighlightCause): void;
  /** The key of an option that the owner would rather highlight than the first. */
  preferred?(listbox: ListboxEngine): string | undefined;
  /** Whether the owner looks after the highlight itself while options come and go. */
  settlesMount?(): boolean;
  /** Opens the list with its first or last option highlighted. */
  open?(event: Event, at: 'first' | 'last'): void;
};

export type AutocompleteCore = ReturnType<typeof createAutocompleteCore>;

const engineFilter = (filter: AutocompleteFilter | undefined): ListFilter | undefined =>
  filter === 'fuzzy' ? fuzzyFilter : filter;

export function createAutocompleteCore(
  context: Pick<
    PrimitiveContext<AutocompleteOptions, AutocompleteState>,
    'id' | 'store' | 'options' | 'onOptions' | 'onDestroy' | 'element' | 'props'
  >,
  config: AutocompleteConfig,
) {
  const { store, options } = context;
  const isOpen = () => store.get().open ?? true;
  /** A query that the owner was asked for and hasn't given yet. */
  let assumed: string | undefined;
  let awaited: string | undefined;
  let cause: HighlightCause | undefined;
  const query = () => assumed ?? config.query();
  const filter = () => engineFilter(config.filter());

  const countMount = onceAfterBind(() => store.set({ mounts: store.get().mounts + 1 }));
  const loadMore = createLoadMore({
    count: () => listbox.count(),
    query: config.query,
    status: () => store.get().status,
    onLoadMore: () => options().onLoadMore,
  });
  const listbox = createFilteredListbox({
    ...config,
    store,
    focus: () => (store.get().focusInList ? 'real' : 'virtual'),
    toKey: itemKey,
    query,
    filter,
    rank: () => typeof filter() === 'function',
    loop: () => options().loop ?? true,
    skipDisabled: true,
    active: isOpen,
    onLastReached: loadMore.reached,
    onRegister: countMount,
  });

  /** Where the highlight belongs now. After a new query, `fresh` looks for the best answer again. */
  function settledHighlight(fresh: boolean): string | null {
    const { highlighted, settled } = store.get();
    if (!config.items() && !settled) return highlighted;
    const mode = config.autoHighlight();
    const seeks = mode === 'always' || (mode === 'typing' && query() !== '');
    const isThere = listbox.entries().some((entry) => entry.key === highlighted);
    if (isThere && !(fresh && seeks)) return highlighted;
    if (!seeks) return null;
    return config.preferred?.(listbox) ?? listbox.firstEnabled() ?? null;
  }

  function settle(fresh: boolean, why: HighlightCause) {
    const next = settledHighlight(fresh);
    if (next !== store.get().highlighted) config.highlight(next, why);
  }

  const look = () => {
    const { highlighted, mounts, settled } = store.get();
    return { query: config.query(), items: config.items(), highlighted, mounts, settled };
  };
  let seen = look();
  store.subscribe(() => {
    const before = seen;
    seen = look();
    if (seen.query !== before.query) {
      const why = cause ?? { reason: 'imperative' };
      cause = undefined;
      settle(true, why);
      return;
    }
    const mounted = seen.mounts !== before.mounts && !config.settlesMount?.();
    if (!mounted && seen.items === before.items && seen.settled === before.settled) return;
    const why = before.highlighted === null ? {} : { reason: 'item-removed' };
    // Whoever moved it along with the options has decided.
    if (seen.highlighted !== before.highlighted) config.highlight(seen.highlighted, why);
    else settle(false, why);
  });

  let lastMode = config.autoHighlight();
  context.onOptions(() => {
    const mode = config.autoHighlight();
    if (mode !== lastMode) queueMicrotask(() => settle(false, { reason: 'imperative' }));
    lastMode = mode;
    if (awaited === undefined) return;
    const expected = awaited;
    awaited = undefined;
    queueMicrotask(() => {
      if (config.query() === expected) settle(true, { reason: 'input-change' });
    });
  });

  keepListing(store, listbox);
  context.onDestroy(
    announceResults({
      store,
      query: config.query,
      count: listbox.count,
      status: () => store.get().status,
      shown: isOpen,
      silent: () => context.element('status') !== undefined,
      announcement: () => options().announcement,
    }),
  );

  return {
    listbox,
    loadMore,
    settledHighlight,
    settle,
    matchQuery: config.query,
    filterQuery: config.query,
    matchMode: () => matchMode(config.filter()),
    itemProps: (key: string): ItemProps | undefined => context.props('item', key),

    /** Notes why the query is about to change. */
    cause(reason: string, event?: Event) {
      cause = { reason, event };
    },
    /** Highlights the best answer to a query that the owner is yet to give. */
    settleFor(text: string) {
      assumed = text;
      awaited = text;
      try {
        settle(true, cause ?? { reason: 'imperative' });
      } finally {
        assumed = undefined;
      }
    },

    /** Deals with a key in the field. Tells whether it was one of the list's. */
    navigate(event: KeyboardEvent): boolean {
      const step = event.altKey && event.key === 'ArrowUp' ? undefined : listStep(event);
      if (step === undefined) return false;
      if (isOpen()) {
        event.preventDefault();
        const key = listbox.stepKey(step);
        if (key !== undefined) config.highlight(key, { reason: 'list-navigation', event });
        return true;
      }
      if (!config.open || (step !== 1 && step !== -1)) return false;
      event.preventDefault();
      config.open(event, step === 1 ? 'first' : 'last');
      return true;
    },
    hover(key: string, event: PointerEvent) {
      const entry = listbox.find(key);
      if (event.pointerType === 'touch' || !isOpen() || !entry || listbox.disabled(entry)) return;
      if (store.get().highlighted !== key) config.highlight(key, { reason: 'item-hover', event });
    },

    /** Whether there's nothing to choose from. */
    isEmpty: (state: Pick<AutocompleteState, 'settled'>) =>
      (!!config.items() || state.settled) && listbox.count() === 0,
    itemCount: listbox.count,
    activeDescendant: (state: AutocompleteState) => activeDescendant(listbox, context.id, state),
  };
}
