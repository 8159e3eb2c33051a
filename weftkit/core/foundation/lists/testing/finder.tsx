/** A search field over a list that is always there, for tests: the smallest owner of the core. */
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { markSegments } from '#weftkit/bindings/mark-segments.ts';
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import {
  isGroup,
  isSeparator,
  type ListData,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { noListing } from '#weftkit/core/foundation/lists/engine/listing.ts';
import { type FieldName, listName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import { itemTextPart } from '#weftkit/core/foundation/lists/parts/item-text.ts';
import {
  emptyPart,
  groupLabelPart,
  optionGroupPart,
  optionSeparatorPart,
  statusPart,
} from '#weftkit/core/foundation/lists/parts/list-parts.ts';
import {
  type AutocompleteConfig,
  type AutocompleteFilter,
  type AutocompleteState,
  createAutocompleteCore,
} from '#weftkit/core/foundation/lists/search/autocomplete-core.ts';
import { fieldPart, optionPart } from '#weftkit/core/foundation/lists/search/autocomplete-parts.ts';

type FinderState = AutocompleteState & {
  query: string;
  items: ListData | undefined;
  fieldName: FieldName | null;
  groupLabels: readonly string[];
};

/**
 * Typing goes through `typed` into the query, which the core reads back from the store together
 * with the items. The core sets highlights through the function it is given here, and Enter
 * reports the highlighted key to onChoose. What is chosen is not kept in the state.
 */
export const finder = definePrimitive({
  name: 'finder',
  options: {
    items: typed<ListData>('value'),
    query: 'string',
    defaultQuery: 'string',
    onQueryChange: 'callback',
    onHighlightChange: typed<(key: string | null, reason?: string) => void>('callback'),
    onChoose: typed<(key: string) => void>('callback'),
    filter: typed<AutocompleteFilter>('value'),
    autoHighlight: typed<ReturnType<AutocompleteConfig['autoHighlight']>>('value'),
    status: 'string',
    loop: 'boolean',
    onLoadMore: typed<() => void>('callback'),
  },
  state: ({ defaultQuery = '' }): FinderState => ({
    query: defaultQuery,
    items: undefined,
    highlighted: null,
    listing: noListing,
    status: 'idle',
    mounts: 0,
    settled: false,
    fieldName: null,
    groupLabels: [],
  }),
  // The items are passed on even when undefined, so taking the option away empties them. An
  // undefined query is left out instead, so that what somebody typed stays when the owner doesn't
  // control it.
  sync: ({ query, items, status = 'idle' }) => ({
    items,
    status,
    ...(query === undefined ? {} : { query }),
  }),
  live: ['highlighted'],
  api(context) {
    const { store, options } = context;
    const change = createChange(context);
    // The core gets functions and not values, so that each call sees the store and the options as
    // they are at that moment. A filter of undefined means 'fuzzy', and an autoHighlight of
    // undefined means 'typing'.
    const core = createAutocompleteCore(context, {
      query: () => store.get().query,
      items: () => store.get().items,
      emptyItems: () => undefined,
      filter: () => options().filter ?? 'fuzzy',
      autoHighlight: () => options().autoHighlight ?? 'typing',
      container: () => context.element('list'),
      // It uses `core` from within the core's own configuration, so it may only be called once
      // createAutocompleteCore has returned. The listbox is told before the callback, and only the
      // callback gets the reason.
      highlight(key, { reason, event }) {
        core.listbox.highlight(key, { event });
        options().onHighlightChange?.(key, reason);
      },
    });
    const choose = (key: string) => options().onChoose?.(key);
    return {
      internal: {
        ...core,
        // The cause is noted before the query changes, so that it is already known to whatever
        // reacts to the new query.
        typed(text: string, event?: Event) {
          core.cause('input-change', event);
          change('query', text, { reason: 'input-change', event });
        },
        onKeyDown(event: KeyboardEvent) {
          const { highlighted } = store.get();
          // The core gets each key first, and Enter counts only if navigate didn't take it. The
          // highlight was read before that, so Enter chooses what was highlighted when the key
          // went down. With nothing highlighted, nothing is chosen.
          if (!core.navigate(event) && event.key === 'Enter' && highlighted) choose(highlighted);
        },
        choose,
      },
    };
  },
  slots: (slot) => {
    const field = fieldPart(slot);
    return {
      field: slot({
        ...field,
        // Spreading the field replaces nothing by itself, but an `attrs` given here hides the
        // original one. That is why it is called first and its result spread, with only
        // aria-controls laid over it. The id must match the one that the list sets below.
        attrs: (state, part) => ({
          ...field.attrs?.(state, part),
          'aria-controls': `${part.id}-list`,
        }),
      }),
      list: slot({
        role: 'listbox',
        // Hands the visible entries to whoever draws the list, as an empty array when there are
        // none to give, so that a caller can slice and map without a check.
        state: (_state, { api }) => ({ items: api.internal.listbox.visibleData()?.data ?? [] }),
        attrs: ({ fieldName }, { id }) => ({
          id: `${id}-list`,
          ...listName({ labeled: false, fieldName }, id),
        }),
        // The list counts as settled only after it was bound, and no longer once it is released,
        // so a list that is mounted again starts unsettled.
        bind(_element, { store }) {
          afterBind(() => store.set({ settled: true }));
          return () => store.set({ settled: false });
        },
      }),
      item: slot({
        ...optionPart(slot),
        selects: {
          // An item depends on the highlight and the listing only by its own key, and on the
          // fields with an empty array not at all. With many rows, this is what lets a moved
          // highlight concern a few of them.
          highlighted: ({ key }) => [key],
          listing: ({ key }) => [key],
          query: [],
          items: [],
          status: [],
          mounts: [],
          settled: [],
          fieldName: [],
          groupLabels: [],
        },
      }),
      'item-text': itemTextPart(slot),
      group: optionGroupPart(slot),
      'group-label': groupLabelPart(slot),
      separator: optionSeparatorPart(slot),
      empty: emptyPart(slot),
      status: statusPart(slot),
    };
  },
});

export const Finder = createParts(finder, {
  field: 'input',
  list: 'div',
  item: 'div',
  'item-text': 'span',
  group: 'div',
  'group-label': 'div',
  separator: 'div',
  empty: 'div',
  status: 'div',
});

/** Draws the first options that the query leaves of the data. */
export function FinderItems({ most }: { most: number }) {
  return (
    <Finder.List>
      {({ items }) =>
        items.slice(0, most).map((entry, index) => {
          // Entries skipped here have already been counted by the slice and in the index. With
          // `most` at 3 and a separator before a, b and c, only a and b are drawn, with the
          // indexes 1 and 2. Options inside a group are not drawn either.
          if (isGroup(entry) || isSeparator(entry)) return null;
          // The value as a string serves as React's key and as the item's value, so two entries
          // must not read the same, as 1 and '1' would.
          const { value, label, keywords } = toListItem(entry);
          return (
            <Finder.Item
              key={String(value)}
              value={String(value)}
              index={index}
              label={label}
              keywords={keywords}
            >
              <Finder.ItemText text={label}>
                {({ segments }) => markSegments(segments)}
              </Finder.ItemText>
            </Finder.Item>
          );
        })
      }
    </Finder.List>
  );
}
