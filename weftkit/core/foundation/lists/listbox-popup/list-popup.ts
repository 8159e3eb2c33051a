/** What a select and a combobox have in common: a list to choose from in a popup. */
import { isLocked } from '#weftkit/core/foundation/forms/control-state.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { onceAfterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import {
  type ChoiceState,
  choiceOptions,
  choiceState,
  createChoice,
  syncChoice,
} from '#weftkit/core/foundation/lists/choice/choice.ts';
import {
  activeDescendant,
  highlightedValue,
} from '#weftkit/core/foundation/lists/engine/highlight.ts';
import {
  itemKey,
  type ListboxEntry,
  type ListData,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { createFilteredListbox } from '#weftkit/core/foundation/lists/engine/listbox-engine.ts';
import type { ListFilter } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';
import { isSelectAll } from '#weftkit/core/foundation/lists/engine/option-id.ts';
import { matchMode } from '#weftkit/core/foundation/lists/parts/item-text.ts';
import {
  type Announcement,
  announceResults,
} from '#weftkit/core/foundation/lists/search/announce-results.ts';
import { filterAttribute } from '#weftkit/core/foundation/lists/search/filter.ts';
import { createLoadMore } from '#weftkit/core/foundation/lists/search/load-more.ts';
import { pointerModalAttribute } from '#weftkit/core/foundation/popups/popup/modal-attribute.ts';
import {
  dismissOptions,
  openOptions,
  popupState,
} from '#weftkit/core/foundation/popups/popup/popup-state.ts';
import type { PopupState } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

const { onPayloadChange: _notHere, ...opens } = openOptions;

export const listPopupOptions = {
  ...choiceOptions,
  ...opens,
  ...dismissOptions,
  emptyItems: typed<ListData>('value'),
  query: 'string',
  defaultQuery: 'string',
  onQueryChange: 'callback',
  filter: filterAttribute(['contains', 'startsWith'], 'contains'),
  status: 'string',
  onLoadMore: typed<() => void>('callback'),
  announcement: typed<Announcement>('value'),
  modal: pointerModalAttribute,
  presentation: 'string',
} as const;

type ListPopupOptions = OptionValues<typeof listPopupOptions>;

export type ListPopupState = PopupState &
  ChoiceState & {
    query: string;
    /** "idle", "loading" or "error". */
    status: string;
    /** Whether the content is rendered while closed, so that its options are known. */
    prepared: boolean;
    /** Whether a part inside the content is the list. */
    listed: boolean;
    /** Whether a screen reader's cursor brought the focus into the list. */
    focusInList: boolean;
    /** Whether the options have been rendered, so that none means none. */
    settled: boolean;
    pageLocale: string | null;
  };

export const listPopupState = (options: ListPopupOptions): ListPopupState => ({
  ...popupState(options),
  ...choiceState(options),
  titled: false,
  query: options.query ?? options.defaultQuery ?? '',
  status: options.status ?? 'idle',
  prepared: false,
  listed: false,
  focusInList: false,
  settled: false,
  pageLocale: null,
});

export const syncListPopup = (options: ListPopupOptions) => ({
  ...syncChoice(options),
  status: options.status ?? 'idle',
  ...(options.open !== undefined && { open: options.open }),
  ...(options.query !== undefined && { query: options.query }),
});

export function createListPopup(
  context: PrimitiveContext<ListPopupOptions, ListPopupState>,
  config: {
    /** What filters the options; a text that only shows the value is no search. */
    query(): string;
    filter(): ListFilter | undefined;
    showEmpty?(): boolean;
    /** Whether a field keeps the focus while the highlight moves. */
    isSearching(): boolean;
    /** Whether results are spoken: some lists have nothing to search by. */
    speaks(): boolean;
    blocked?(entry: ListboxEntry): boolean;
    isFull?(): boolean;
    onRegister?(): void;
    /** Closes the list, which is disabled now: every press in it would be ignored. */
    close(): void;
  },
) {
  const { id, store, options, element } = context;
  const toKey = (value: unknown) => itemKey(value, options().itemToValue);
  const { query, filter } = config;
  const countMount = onceAfterBind(() => store.set({ mounts: store.get().mounts + 1 }));

  const loadMore = createLoadMore({
    count: () => listbox.count(),
    query,
    status: () => store.get().status,
    onLoadMore: () => options().onLoadMore,
  });
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('open')) loadMore.restart();
  });
  const listbox = createFilteredListbox({
    store,
    focus: () => (config.isSearching() ? 'virtual' : 'real'),
    items: () => store.get().items,
    emptyItems: () => options().emptyItems,
    showEmpty: config.showEmpty ?? (() => query().trim() === ''),
    toKey,
    query,
    filter,
    rank: () => typeof filter() === 'function',
    loop: () => options().loop ?? true,
    skipDisabled: true,
    active: () => store.get().open,
    blocked: (entry) => config.blocked?.(entry) ?? false,
    onHighlight(key, index, event) {
      options().onHighlight?.(highlightedValue(listbox, key), { index, ...(event && { event }) });
    },
    onLastReached: loadMore.reached,
    container: () => element('list') ?? element('content'),
    scrollRoot: () => element('content'),
    onRegister: countMount,
  });
  const choice = createChoice(context, {
    listbox,
    toKey,
    ...(config.isFull && { isFull: config.isFull }),
  });
  const { selection } = choice;

  context.onDestroy(
    announceResults({
      store,
      query,
      count: listbox.count,
      status: () => store.get().status,
      shown: () => store.get().open && config.speaks(),
      silent: () => element('status') !== undefined,
      announcement: () => options().announcement,
    }),
  );

  store.subscribe((_liveOnly, _delivered, changed) => {
    const isNews = changed.some((key) => key === 'disabled' || key === 'formDisabled');
    if (isNews && isDisabled(store.get())) config.close();
  });

  /** Taken by whoever adds a row that chooses everything. */
  const hooks: { choose?: (key: string, event: Event) => void } = {};

  const prepare = () => {
    if (!store.get().prepared) store.set({ prepared: true });
  };

  return {
    ...choice,

    /** The option that a press chooses; nothing where it may not be chosen, or is no option. */
    pressed(key: string, event: Event): ListboxEntry | undefined {
      if (isLocked(store.get())) return undefined;
      if (isSelectAll(key)) {
        hooks.choose?.(key, event);
        return undefined;
      }
      const entry = listbox.find(key);
      if (!entry || listbox.disabled(entry)) return undefined;
      listbox.remember(key, entry.label, entry.value);
      return entry;
    },

    internal: {
      ...choice.internal,
      hooks,
      loadMore,
      filterQuery: query,
      matchQuery: query,
      matchMode: () => matchMode(options().filter ?? 'contains'),
      arrowElement: () => element('arrow'),
      prepare,
      /** Renders the options of a closed list where only they tell what is chosen. */
      prepareForLabels() {
        const { itemToLabel } = options();
        if (store.get().items || itemToLabel) return;
        if (selection.needsItems(element('value-icon') !== undefined)) prepare();
      },
      hover(key: string, event: PointerEvent) {
        const entry = listbox.find(key);
        const { open, highlighted } = store.get();
        if (event.pointerType === 'touch' || !open || !entry || listbox.disabled(entry)) return;
        const hasFocus = config.isSearching() || listbox.element(key)?.matches(':focus');
        if (highlighted !== key || !hasFocus) listbox.highlight(key, { event });
      },
      /** Whether there's nothing to choose from. */
      isEmpty: ({ items, settled }: Pick<ListPopupState, 'items' | 'settled'>) =>
        (items !== undefined || settled) && listbox.count() === 0,
      activeDescendant: (state: ListPopupState) => activeDescendant(listbox, id, state),
    },
  };
}
