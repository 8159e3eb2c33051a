/** What the pieces of a list know of each other: what its engine answers, and what its items tell. */
import type {
  ListboxEntry,
  ListData,
  ListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';

/** One item, ten of them, or all the way. */
export type ListStep = 1 | -1 | 10 | -10 | 'first' | 'last';

/** What of an item answers a search. */
export type Searched = Pick<ListItem, 'value' | 'label' | 'keywords'>;

/** Gives how well an item answers: above 0 it stays, and more comes first. Or only whether it stays. */
export type ListFilterFunction = (item: Searched, query: string) => unknown;

export type ListFilter = 'contains' | 'startsWith' | ListFilterFunction | false;

/** Item key to a short text, which changes whenever something changes for the item. */
export type Listing = { readonly [key: string]: string };

/** What a list keeps in its component's store. */
export type ListState = {
  highlighted: string | null;
  listing: Listing;
};

/** What a rendered item tells of itself. */
export type ItemProps = {
  readonly value?: unknown;
  readonly label?: string | undefined;
  readonly keywords?: readonly string[] | undefined;
  readonly disabled?: boolean | undefined;
  readonly group?: string | undefined;
  /** Its place in a list that renders only some of its items. */
  readonly index?: number | undefined;
  readonly pinned?: boolean | undefined;
};

/** How a list decides what a query leaves of it. */
export type Filtering = {
  data(
    data: ListData,
    query: string,
    filter: ListFilter | undefined,
    how: { readonly rank: boolean },
  ): ListData;
  matches(item: Searched, query: string, filter: ListFilter | undefined): boolean;
};

/** The filtered data, with what it was made from. */
export type VisibleData = {
  readonly data: ListData;
  readonly entries: readonly ListboxEntry[];
};

export interface ListboxEngine {
  /** The options as they are listed now. The same list until something changes. */
  entries(): readonly ListboxEntry[];
  /** What the query leaves of the data; nothing where the items are rendered without data. */
  visibleData(): VisibleData | undefined;
  /** Every option of the data. */
  dataItems(): readonly ListboxEntry[] | undefined;
  /** Also finds options that are no longer rendered. */
  find(key: string | null): ListboxEntry | undefined;
  /** Whether an option can't be chosen now. */
  disabled(entry: ListboxEntry): boolean;
  isItemDisabled(key: string): boolean;

  highlight(
    key: string | null,
    how?: { readonly focus?: boolean; readonly event?: Event | undefined },
  ): void;
  move(step: ListStep, event?: Event): void;
  /** Where a step leads from the highlighted option. */
  stepKey(step: ListStep, how?: { readonly loop?: boolean }): string | undefined;
  firstEnabled(): string | undefined;
  /** The option that typing leads to. */
  search(character: string, from: string | null): ListboxEntry | undefined;
  /** Whether the next letter continues a word. */
  typing(): boolean;
  resetTyping(): void;

  /** Takes a rendered item in, until the release. `props` tells of it anew each time. */
  register(key: string, element: HTMLElement, props: () => ItemProps): () => void;
  element(key: string): HTMLElement | undefined;
  labelOf(key: string): string | undefined;
  valueOf(key: string): unknown;
  /** Keeps the label of an option for when it isn't rendered. */
  remember(key: string, label: string, value: unknown, keywords?: readonly string[]): void;
  /** Grows with every label learned. */
  labelsVersion(): number;

  /** Whether an item shows. */
  matches(key: string, props: ItemProps): boolean;
  groupMatches(group: string): boolean;
  /** How many options count. */
  count(): number;
  /** The keys of what can be chosen, in all or in one group. */
  selectable(group?: string): string[];
  /** `more` adds what else concerns an item. */
  listing(more?: (key: string, value: unknown) => string): Listing;
  /** While these stay the same, the listing does, too. */
  listingInputs(): readonly unknown[];
}
