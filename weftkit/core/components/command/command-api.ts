/**
 * What a command palette does: it ranks commands by what is typed, keeps one of them highlighted, and
 * leads from page to page.
 */
import {
  type CommandData,
  commandShortcuts,
  findCommand,
  pageItems,
  pagesTo,
  toListData,
} from '#weftkit/core/components/command/command-data.ts';
import { createChange } from '#weftkit/core/foundation/kernel/change.ts';
import type { PrimitiveContext } from '#weftkit/core/foundation/kernel/definition.ts';
import type { GivenDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { selectEvent } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { type OptionValues, typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { followLink } from '#weftkit/core/foundation/lists/engine/list-keys.ts';
import { noListing } from '#weftkit/core/foundation/lists/engine/listing.ts';
import { whileSame } from '#weftkit/core/foundation/lists/engine/while-same.ts';
import type { FieldName } from '#weftkit/core/foundation/lists/parts/field-name.ts';
import type { Announcement } from '#weftkit/core/foundation/lists/search/announce-results.ts';
import {
  type AutocompleteState,
  createAutocompleteCore,
} from '#weftkit/core/foundation/lists/search/autocomplete-core.ts';
import { filterAttribute } from '#weftkit/core/foundation/lists/search/filter.ts';
import { initialApple } from '#weftkit/core/foundation/platform/platform.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

type Action = (value: string, how: GivenDetails) => void;

export const commandOptions = {
  /** The highlighted command. */
  value: typed<string | null>('string'),
  defaultValue: typed<string | null>('string'),
  onValueChange: 'callback',
  query: 'string',
  defaultQuery: 'string',
  onQueryChange: 'callback',
  /** The commands that led to the page that shows, one after the other. */
  pages: typed<readonly string[]>('list'),
  defaultPages: typed<readonly string[]>('list'),
  onPagesChange: 'callback',
  items: typed<CommandData>('value'),
  /** Listed instead while nothing is typed. */
  emptyItems: typed<CommandData>('value'),
  /** Hears of every command that runs. */
  onAction: typed<Action>('callback'),
  filter: filterAttribute(['contains', 'startsWith', 'fuzzy'], 'fuzzy'),
  status: 'string',
  loop: 'boolean',
  onLoadMore: typed<() => void>('callback'),
  announcement: typed<Announcement>('value'),
  controller: 'value',
} as const;

type CommandOptions = OptionValues<typeof commandOptions>;

export type CommandState = AutocompleteState & {
  value: string | null;
  query: string;
  pages: readonly string[];
  items: CommandData | undefined;
  /** Whether there's a field to type into. */
  searchable: boolean;
  fieldName: FieldName | null;
  groupLabels: readonly string[];
  apple: boolean;
};

/** The props of a command, as far as running it goes. */
type CommandProps = {
  readonly disabled?: boolean | undefined;
  /** Preventing the event's default keeps the palette's owner from hearing of it. */
  readonly onSelect?: ((event: Event) => unknown) | undefined;
};

export const commandState = ({
  defaultValue = null,
  defaultQuery = '',
  defaultPages = [],
}: CommandOptions): CommandState => ({
  value: defaultValue,
  highlighted: defaultValue,
  query: defaultQuery,
  pages: defaultPages,
  items: undefined,
  listing: noListing,
  status: 'idle',
  mounts: 0,
  settled: false,
  searchable: false,
  fieldName: null,
  groupLabels: [],
  apple: initialApple(),
});

export const syncCommand = ({
  value,
  query,
  pages,
  items,
  status = 'idle',
}: CommandOptions): Partial<CommandState> => ({
  items,
  status,
  ...(value !== undefined && { value }),
  ...(query !== undefined && { query }),
  ...(pages !== undefined && { pages }),
});

export type CommandApi = ReturnType<typeof commandApi>;

export function commandApi(context: PrimitiveContext<CommandOptions, CommandState>) {
  const { store, options, element, props } = context;
  const change = createChange(context);
  const listed = whileSame(
    (items: CommandData | undefined, pages: readonly string[]) =>
      items && toListData(pageItems(items, pages) ?? []),
  );
  const commandOf = (value: string) => findCommand(store.get().items, value);
  const emptyListed = whileSame((items: CommandData | undefined) => items && toListData(items));
  /** Other pages have nothing to do with what the first one begins with. */
  const emptyItems = () => (store.get().pages.length ? undefined : options().emptyItems);

  const core = createAutocompleteCore(context, {
    query: () => store.get().query,
    items: () => listed(store.get().items, store.get().pages),
    emptyItems: () => emptyListed(emptyItems()),
    filter: () => options().filter ?? 'fuzzy',
    autoHighlight: () => 'always',
    container: () => element('list'),
    highlight: (key, { reason = 'imperative', event }) => setValue(key, { reason, event }),
  });
  const { listbox } = core;

  function setValue(
    value: string | null,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ) {
    const changed = change('value', value, { reason, event });
    showValue(event);
    return changed;
  }

  /** The value is what its owner says, and the highlight follows. */
  function showValue(event?: Event) {
    const { value, highlighted } = store.get();
    if (value !== highlighted) listbox.highlight(value, { event });
  }
  store.subscribe((_liveOnly, _delivered, changed) => {
    if (changed.includes('value')) showValue();
  });

  const setQuery = (
    query: string,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean => {
    core.cause(reason, event);
    return change('query', query, { reason, event });
  };

  function setPages(
    pages: readonly string[],
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean {
    if (!change('pages', pages, { reason, event })) return false;
    // What was typed was meant for the other page.
    setQuery('', { reason, event });
    return true;
  }

  /** Runs a command, or leads to its page. Without a value it's the highlighted one. */
  function run(
    value = store.get().highlighted,
    { reason = 'imperative', event }: Partial<GivenDetails> = {},
  ): boolean {
    if (value === null) return false;
    const { items = [] } = store.get();
    const command = commandOf(value);
    const entry = listbox.find(value);
    if ((!command && !entry) || command?.disabled || entry?.disabled) return false;
    if (command?.items) {
      return setPages(pagesTo(items, value) ?? [], { reason, event });
    }
    // A shortcut's event is prevented already, so that the browser doesn't use its keys.
    const selection = event && !event.defaultPrevented ? event : selectEvent();
    const { onSelect }: CommandProps = props('item', value) ?? {};
    onSelect?.(selection);
    if (!selection.defaultPrevented) options().onAction?.(value, { reason, event });
    return true;
  }

  return {
    getValue: () => store.get().value,
    setValue,
    getQuery: () => store.get().query,
    setQuery,
    getPages: () => store.get().pages,
    setPages,
    run,
    focus: () => element('input')?.focus(),
    internal: {
      ...core,
      options: () => ({ ...options(), emptyItems: emptyItems() }),
      command: commandOf,
      typed: (text: string, event?: Event) => setQuery(text, { reason: 'input-change', event }),
      choose: (key: string, event: Event) => run(key, { reason: 'item-press', event }),

      onKeyDown(event: KeyboardEvent) {
        if (core.navigate(event)) return;
        const { highlighted, query, pages } = store.get();
        if (event.key === 'Enter') {
          const option = highlighted === null ? undefined : listbox.element(highlighted);
          if (!followLink(option, event)) run(highlighted, { reason: 'item-press', event });
          // Last, since it also tells that a command has been dealt with.
          event.preventDefault();
        } else if (event.key === 'Escape' && query) {
          event.preventDefault();
          setQuery('', { reason: 'escape-key', event });
        } else if (event.key === 'Backspace' && !query && pages.length && !event.repeat) {
          event.preventDefault();
          setPages(pages.slice(0, -1), { reason: 'back', event });
        }
      },

      /** Registers the shortcuts of commands that are given as data, until the release. */
      bindShortcuts(root: Element) {
        let items: CommandData | undefined;
        const releases: (() => void)[] = [];
        const release = joinReleases(releases);
        const update = () => {
          if (store.get().items === items) return;
          items = store.get().items;
          release();
          for (const { value, shortcut } of commandShortcuts(items)) {
            const press = (event: KeyboardEvent) => run(value, { reason: 'shortcut', event });
            releases.push(shortcuts.register(shortcut, press, { layer: root }));
          }
        };
        update();
        return joinReleases([store.subscribe(update), release]);
      },
    },
  };
}
