/** What a list offers to choose from, as data. */

export type ListData = readonly ListDataEntry[];

/** A text is an item with that text as value and label. */
export type ListDataEntry = string | ListItem | ListGroup | ListSeparator;

export type ListItem = {
  readonly type?: undefined;
  readonly value: unknown;
  readonly label: string;
  /** Further texts that a search finds it by. */
  readonly keywords?: readonly string[] | undefined;
  readonly disabled?: boolean | undefined;
  /** What a person is asked before an agent chooses it. */
  readonly confirm?: string | undefined;
};

export type ListGroup = {
  readonly type: 'group';
  readonly label?: string | undefined;
  readonly items: readonly (string | ListItem)[];
};

export type ListSeparator = { readonly type: 'separator' };

/** One option as a list hands it out. */
export interface ListboxEntry {
  readonly key: string;
  readonly value: unknown;
  readonly label: string;
  readonly keywords?: readonly string[] | undefined;
  readonly disabled: boolean;
  /** What tells its group from the others. */
  readonly group?: string | undefined;
  /** Always shown, and no answer to a search: a row that creates something, say. */
  readonly pinned?: boolean | undefined;
}

export const toListItem = (entry: string | ListItem): ListItem =>
  typeof entry === 'string' ? { value: entry, label: entry } : entry;

export const isGroup = (entry: ListDataEntry): entry is ListGroup =>
  typeof entry === 'object' && entry.type === 'group';

export const isSeparator = (entry: ListDataEntry): entry is ListSeparator =>
  typeof entry === 'object' && entry.type === 'separator';

/** The text that tells a value from the others of its list. */
export function itemKey(value: unknown, itemToValue?: (value: never) => string): string {
  if (value === undefined || value === null) return '';
  if (itemToValue) return itemToValue(value as never);
  if (typeof value !== 'object') return String(value);
  const known = fieldOf(value, 'value') ?? fieldOf(value, 'id');
  return String(known ?? value);
}

/** The options alone, in their order. Those that are `known` by their key aren't made anew. */
export function flattenData(
  data: ListData,
  toKey: (value: unknown) => string,
  known?: ReadonlyMap<string, ListboxEntry>,
): ListboxEntry[] {
  const entryOf = (given: string | ListItem, group?: string): ListboxEntry => {
    const { value, label, keywords, disabled = false } = toListItem(given);
    const key = toKey(value);
    return known?.get(key) ?? { key, value, label, keywords, disabled, group };
  };
  const entries: ListboxEntry[] = [];
  for (const [index, entry] of data.entries()) {
    if (isSeparator(entry)) continue;
    if (!isGroup(entry)) entries.push(entryOf(entry));
    else for (const item of entry.items) entries.push(entryOf(item, `group-${index}`));
  }
  return entries;
}

/** A field that holds something plain. */
function fieldOf(value: object, name: string): unknown {
  const field: unknown = Reflect.get(value, name);
  return typeof field === 'object' ? undefined : field;
}
