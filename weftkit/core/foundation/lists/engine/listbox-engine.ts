/**
 * What every list to choose from runs on: its options, from data or from the items in the page; the
 * highlighted one, and the ways to another.
 */
import { isAfter } from '#weftkit/core/foundation/kernel/order.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { createFocusKeeper } from '#weftkit/core/foundation/lists/engine/focus-keeper.ts';
import type { ListboxEntry } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import {
  createListSource,
  type SourceConfig,
} from '#weftkit/core/foundation/lists/engine/list-source.ts';
import type {
  Filtering,
  ItemProps,
  ListboxEngine,
  ListState,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import {
  createRenderedItems,
  type RenderedItem,
} from '#weftkit/core/foundation/lists/engine/rendered-items.ts';
import { stepThrough } from '#weftkit/core/foundation/lists/engine/step-through.ts';
import { whileSame } from '#weftkit/core/foundation/lists/engine/while-same.ts';
import { filterData, itemMatches } from '#weftkit/core/foundation/lists/search/filter.ts';
import { createTypeahead } from '#weftkit/core/foundation/text/typeahead.ts';

/**
 * The engine reads `store` and `skipDisabled` once, when it is made. `loop`, `blocked` and the
 * callbacks are looked up at each use, so their answers may change over time.
 */
export type ListboxConfig = SourceConfig & {
  readonly store: PrimitiveStore<Pick<ListState, 'highlighted'>>;
  /** "real": the highlighted item has the focus. "virtual": a field keeps it. */
  readonly focus: 'real' | 'virtual' | (() => 'real' | 'virtual');
  /** Whether one step leads from the last item to the first, and back. */
  readonly loop?: () => boolean;
  readonly skipDisabled?: boolean;
  /** Whether the list is in use: open, say. */
  readonly active?: () => boolean;
  /** Whether an option can't be chosen just now, though it isn't disabled. */
  readonly blocked?: (entry: ListboxEntry) => boolean;
  /**
   * The index counts all listed rows, pinned ones too. It is -1 when nothing is highlighted or the
   * key isn't listed.
   */
  readonly onHighlight?: (key: string | null, index: number, event?: Event) => void;
  /**
   * Called each time the highlight lands on the last option, not just the first time, so whoever
   * loads more has to expect repeats.
   */
  readonly onLastReached?: () => void;
  readonly container?: () => HTMLElement | undefined;
  /** What scrolls around the items, where that isn't the container. */
  readonly scrollRoot?: () => HTMLElement | undefined;
  readonly keepInView?: () => boolean;
  /** Items come and go. */
  readonly onRegister?: (key: string) => void;
};

/** A list that a query filters. */
export const createFilteredListbox = (config: ListboxConfig) =>
  createListboxEngine(config, { data: filterData, matches: itemMatches });

/**
 * Options come from one of two places. With data, the source lists and filters them, and rendered
 * items add only the pinned rows. Without data, the rendered items are the list, and each is
 * matched against the query here.
 */
export function createListboxEngine(config: ListboxConfig, filtering: Filtering): ListboxEngine {
  const { store, skipDisabled = false } = config;
  const source = createListSource(config, filtering);
  const rendered = createRenderedItems();
  const typeahead = createTypeahead();
  // What each item last said of itself when it asked whether it shows. `listing` goes through
  // these, also after the item is gone.
  const asked = new Map<string, ItemProps>();
  const focus = createFocusKeeper(config, () => rendered.element(store.get().highlighted));

  const isTyped = () => source.query().trim() !== '';
  // Steps and `selectable` look only at `disabled`, so a blocked option can still be highlighted;
  // `firstEnabled` and `search` pass it over.
  const isBlocked = (entry: ListboxEntry) => entry.disabled || !!config.blocked?.(entry);
  // An item without a label of its own is searched by the one remembered from its text, and
  // failing that by its value, if that is a string.
  const answers = (item: ItemProps, key: string) => {
    const { value, keywords } = item;
    const text = typeof value === 'string' ? value : '';
    const label = item.label || rendered.remembered.get(key)?.label || text;
    return filtering.matches({ value, label, keywords }, source.query(), source.filter());
  };

  // What `answers` reads besides the item has to be named, or its changes would go unseen.
  const matching = whileSame(
    (items: readonly RenderedItem[], _query: string, _filter: unknown, _labels: number) =>
      items.filter((item) => item.pinned || answers(item, item.key)),
  );
  // The element of the first listed option divides the pinned rows. If that option isn't rendered,
  // or the list is empty, all of them come after the data.
  const withPinned = whileSame(
    (entries: readonly ListboxEntry[], items: readonly RenderedItem[]): readonly ListboxEntry[] => {
      const first = rendered.element(entries[0]?.key ?? null);
      const pinned = items.filter((item) => item.pinned);
      const isBefore = (item: RenderedItem) => !!first && isAfter(item.el, first);
      return [...pinned.filter(isBefore), ...entries, ...pinned.filter((item) => !isBefore(item))];
    },
  );
  // Data that the query empties still gives an array, so only a list without data falls back to
  // the rendered items.
  const entries = (): readonly ListboxEntry[] => {
    const visible = source.visible()?.entries;
    if (!visible) {
      return matching(rendered.list(), source.query(), source.filter(), rendered.labels());
    }
    return rendered.pinnedCount() ? withPinned(visible, rendered.list()) : visible;
  };
  /** Those that count. */
  const options = () =>
    rendered.pinnedCount() ? entries().filter((entry) => !entry.pinned) : entries();

  // Data goes first, even options that the query hides, then rendered items, then what is
  // remembered. A remembered option counts as enabled, since nothing says otherwise any more.
  function find(key: string | null): ListboxEntry | undefined {
    if (key === null) return undefined;
    const known = source.find(key) ?? rendered.get(key);
    if (known) return known;
    const remembered = rendered.remembered.get(key);
    return remembered && { key, disabled: false, ...remembered };
  }

  function highlight(
    key: string | null,
    { focus: takesFocus = true, event }: { focus?: boolean; event?: Event | undefined } = {},
  ) {
    // Set before the callbacks run, so that they find the new key in the store.
    store.set({ highlighted: key });
    const all = entries();
    const index = key === null ? -1 : all.findIndex((entry) => entry.key === key);
    config.onHighlight?.(key, index, event);
    const last = skipDisabled ? all.findLastIndex((entry) => !entry.disabled) : all.length - 1;
    // With no options, both `index` and `last` are -1. Raising `last` to 0 keeps that from
    // counting as the last option reached.
    if (index === Math.max(last, 0)) config.onLastReached?.();
    const element = rendered.element(key);
    if (element?.isConnected) focus.reveal(element, takesFocus);
  }

  // Steps go through all listed rows, so the arrows reach pinned rows too, though these don't
  // count as options.
  const stepKey: ListboxEngine['stepKey'] = (step, { loop = config.loop?.() ?? false } = {}) =>
    stepThrough(entries(), store.get().highlighted, step, { loop, skipDisabled });

  return {
    entries,
    visibleData: source.visible,
    dataItems: () => source.all()?.entries,
    find,
    disabled: isBlocked,
    isItemDisabled: (key) => find(key)?.disabled ?? false,

    highlight,
    stepKey,
    move(step, event) {
      // No key means that there is nowhere to go, as in an empty list: the highlight stays and
      // nobody is told.
      const key = stepKey(step);
      if (key !== undefined) highlight(key, { event });
    },
    firstEnabled: () => options().find((entry) => !isBlocked(entry))?.key,
    search(character, from) {
      const all = options();
      // Blocked options get an empty label instead of being left out, so that the index found
      // still fits `all`.
      const labels = all.map((entry) => (isBlocked(entry) ? '' : entry.label));
      const current = all.findIndex((entry) => entry.key === from);
      return all[typeahead(character, labels, current)];
    },
    typing: typeahead.active,
    resetTyping: typeahead.reset,

    register(key, element, props) {
      const remove = rendered.add(key, element, props);
      focus.welcome(element, () => rendered.element(key) === element);
      config.onRegister?.(key);
      return () => {
        // Has to be asked now: by the time the microtask runs, the element may have left the page
        // and lost the focus.
        const hadFocus = element.matches(':focus-within');
        // A newer item has taken over this key, so the rest is no longer this one's business.
        if (!remove()) return;
        if (!rendered.size()) focus.stopWatching();
        config.onRegister?.(key);
        // Waits in case the same key is registered again at once, as when a list is rendered anew.
        // The highlight then stays as it is.
        queueMicrotask(() => {
          // An option of the data keeps its highlight without an element, as when only some of the
          // rows are rendered.
          if (rendered.get(key) || source.find(key)) return;
          const { highlighted } = store.get();
          if (highlighted === key) {
            store.set({ highlighted: null });
            config.onHighlight?.(null, -1);
          }
          // The highlight may have left before, and found nowhere to go.
          if (highlighted === key || (highlighted === null && hadFocus)) focus.fallBack();
        });
      };
    },
    element: rendered.element,
    labelOf: (key) => find(key)?.label,
    valueOf: (key) => find(key)?.value,
    remember: rendered.remember,
    labelsVersion: rendered.labels,

    // With data, the filtering happened before anything was rendered, so each item that asks
    // shows.
    matches(key, props) {
      asked.set(key, props);
      return !!source.all() || !!props.pinned || answers(props, key);
    },
    groupMatches: (group) =>
      !!source.all() || !isTyped() || entries().some((entry) => entry.group === group),
    count: () => options().length,
    // The group that a rendered item names goes before the one in the data. Blocked options are
    // included.
    selectable: (group) =>
      options()
        .filter((entry) => !entry.disabled)
        .filter(({ key, group: own }) => !group || (rendered.get(key)?.group ?? own) === group)
        .map((entry) => entry.key),

    // Each text is a "-" if the item is hidden, then the number of rows if the item has an index,
    // then what `more` adds. A hidden item with an index in a list of 12 gets "-12".
    listing(more) {
      const filtered = !source.all() && isTyped();
      const shown = filtered && new Set(entries().map((entry) => entry.key));
      const size = String(entries().length);
      // Without a prototype, a key such as "constructor" isn't taken for one already listed.
      const listing: Record<string, string> = Object.create(null);
      const add = (key: string, props: ItemProps) => {
        if (key in listing) return;
        const shows =
          !shown || shown.has(key) || (!rendered.element(key)?.isConnected && answers(props, key));
        // An item with an index thus gets a new text whenever the length of the list changes.
        const place = props.index === undefined ? '' : size;
        listing[key] = (shows ? '' : '-') + place + (more?.(key, props.value) ?? '');
      };
      // Of data, only what was ever rendered: nobody else hears of it, and there may be thousands.
      for (const [key, props] of asked) add(key, props);
      // Adds those that never asked; for the others, what they said when asking stands.
      for (const [key, props] of rendered.remembered) add(key, props);
      return listing;
    },
    // With data, items that mount or labels that are learned don't change the listing's inputs, so
    // scrolling through rendered rows doesn't build it again.
    listingInputs: () =>
      source.all()
        ? [rendered.pinnedCount(), 0, ...source.inputs()]
        : [rendered.mounts(), rendered.labels(), ...source.inputs()],
  };
}
