/*
 * Builds the command palette primitive: options, state and methods come from the command API, and
 * the slots here tie them to elements. The root registers the shortcuts of commands given as data.
 * The input sets the searchable flag while it is bound, and the list reads that flag for its name,
 * its tabindex and its handling of presses. Items bind shortcuts of their own only where no data
 * is given, and both ways end in the same run method.
 */
import {
  type CommandApi,
  type CommandState,
  commandApi,
  commandOptions,
  commandState,
  syncCommand,
} from '#weftkit/core/components/command/command-api.ts';
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { onProps } from '#weftkit/core/foundation/kernel/parts.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import type { SlotMaker } from '#weftkit/core/foundation/kernel/slot.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { pressKeepsFocus } from '#weftkit/core/foundation/lists/parts/field-focus.ts';
import { listName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import { itemTextPart } from '#weftkit/core/foundation/lists/parts/item-text.ts';
import {
  emptyPart,
  groupLabelPart,
  optionGroupPart,
  optionSeparatorPart,
  statusPart,
} from '#weftkit/core/foundation/lists/parts/list-parts.ts';
import { fieldPart, optionPart } from '#weftkit/core/foundation/lists/search/autocomplete-parts.ts';
import { adoptPlatform, flagWhileBound } from '#weftkit/core/foundation/platform/bound-keys.ts';
import { ariaKeyshortcuts } from '#weftkit/core/foundation/platform/shortcut-text.ts';
import { extendSlot } from '#weftkit/core/foundation/popups/popup/popup-slots.ts';
import {
  bindPartShortcut,
  shortcutSlot,
} from '#weftkit/core/foundation/shortcuts/part-shortcut.ts';

/**
 * One shared array, so that a list without visible data hands out the same reference at each read.
 */
const noItems: ListData = [];

/** What no command reads: there may be thousands. */
const itemSkips = {
  value: [],
  query: [],
  pages: [],
  items: [],
  status: [],
  mounts: [],
  settled: [],
  searchable: [],
  fieldName: [],
  groupLabels: [],
} as const;

/**
 * The field and the option are made once and extended below. Their base attributes are spread
 * first, so the palette's own win where both set the same one.
 */
function commandSlots(slot: SlotMaker<CommandState, CommandApi>) {
  const field = fieldPart(slot);
  const option = optionPart(slot);
  return {
    root: slot({
      selects: { highlighted: [], listing: [], value: [] },
      state: ({ query, pages }) => ({ query, pages }),
      // Releasing the root also ends the shortcuts of the data. While it is bound, they are
      // registered anew when the items become another array; an array changed in place goes
      // unnoticed.
      bind(element, { store, api }) {
        adoptPlatform(store);
        return api.internal.bindShortcuts(element);
      },
    }),

    input: extendSlot(field, {
      attrs: (state, part) => ({
        ...field.attrs?.(state, part),
        'aria-autocomplete': 'list',
        'aria-controls': `${part.id}-list`,
      }),
      // The flag tells the list whether anyone can type. A palette without an input leaves it
      // false, and its list then gets neither a name nor a tabindex from here.
      bind: (input: HTMLInputElement, part) =>
        joinReleases([
          flagWhileBound(part.store, 'searchable'),
          field.bind?.(input, part) as () => void,
        ]),
    }),

    list: slot({
      role: 'listbox',
      keys: { none: 'The field handles them, or whoever hands in the highlight.' },
      selects: { highlighted: [], listing: [], value: [] },
      state: ({ query, pages, status }, { api }) => ({
        query,
        pages,
        status,
        items: api.internal.listbox.visibleData()?.data ?? noItems,
      }),
      // The id has to match the field's aria-controls: with a part id of c1, both read c1-list.
      attrs: ({ searchable, fieldName, status }, { id }) => ({
        id: `${id}-list`,
        ...(searchable && listName({ labeled: false, fieldName }, id)),
        // Browsers make a stop of whatever scrolls, and keys would do nothing there.
        tabindex: searchable ? '-1' : undefined,
        'aria-busy': status === 'loading' ? 'true' : undefined,
      }),
      on: {
        // Without a field there is no typing focus to keep, so the press is left alone.
        pointerdown(event, part) {
          if (part.store.get().searchable) pressKeepsFocus.pointerdown(event, part);
        },
        mousedown(event, part) {
          if (part.store.get().searchable) pressKeepsFocus.mousedown(event, part);
        },
      },
      // The flag goes up through afterBind instead of right away, and the release lowers it again,
      // so a list that is bound anew starts out unsettled.
      bind(element, { store, api }) {
        afterBind(() => store.set({ settled: true }));
        return joinReleases([
          api.internal.loadMore.bind(element),
          () => store.set({ settled: false }),
        ]);
      },
    }),

    item: extendSlot(option, {
      props: { shortcut: 'string', onSelect: typed<(event: Event) => unknown>('action') },
      selects: { ...itemSkips, highlighted: ({ key }) => [key], listing: ({ key }) => [key] },
      attrs: (state, part) => ({
        ...option.attrs?.(state, part),
        'aria-keyshortcuts':
          part.props.shortcut && ariaKeyshortcuts(part.props.shortcut, state.apple),
      }),
      direct: ['hidden'],
      // With data, the root has already registered every enabled command's shortcut, so the getter
      // gives undefined here; otherwise one key press could run the command twice. Without data,
      // the item's own prop is the only source, and it works just while the item is bound.
      bind(element, part) {
        const { api, key, store } = part;
        return joinReleases([
          option.bind?.(element, part) as () => void,
          bindPartShortcut(
            // Those of data work wherever their page is.
            () => (store.get().items ? undefined : part.props.shortcut),
            (event) => api.run(key, { reason: 'shortcut', event }),
            { layer: element },
            (listener) => onProps(part, listener),
          ),
        ]);
      },
    }),

    'item-text': itemTextPart(slot),
    shortcut: shortcutSlot(slot, () => undefined),
    group: optionGroupPart(slot),
    'group-label': groupLabelPart(slot),
    separator: optionSeparatorPart(slot),
    empty: emptyPart(slot),
    status: statusPart(slot),
  };
}

/** Commands to run, found by a few letters. */
export const command = definePrimitive({
  name: 'command',
  options: commandOptions,
  state: commandState,
  sync: syncCommand,
  live: ['highlighted', 'value'],
  controlled: ['value', 'query', 'pages'],
  api: commandApi,
  agent: { actions: ['run', 'setValue', 'setQuery', 'setPages'] },
  slots: commandSlots,
});
