/**
 * A list of options as rows, for lists that are too long to be drawn whole. Group labels and lines are
 * rows as well.
 */
import {
  isGroup,
  isSeparator,
  type ListData,
  type ListItem,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';

/** Lists of fewer options are drawn whole. */
const WHOLE_UP_TO = 100;

export type OptionRow = {
  readonly key: string;
  /** The index of the group that it belongs to. */
  readonly group?: number | undefined;
} & (
  | { readonly type: 'option'; readonly item: ListItem; readonly index: number }
  | { readonly type: 'label'; readonly label: string }
  | { readonly type: 'separator' }
);

export const isLong = (items: ListData) => {
  let count = 0;
  for (const entry of items) count += isGroup(entry) ? entry.items.length : 1;
  return count > WHOLE_UP_TO;
};

type OptionRows = {
  readonly rows: readonly OptionRow[];
  /** The label that most likely takes the most room. */
  readonly longest: string;
};

export function optionRows(items: ListData, keyOf: (value: unknown) => string): OptionRows {
  const rows: OptionRow[] = [];
  let longest = '';
  let index = 0;
  const add = (entry: string | ListItem, group?: number) => {
    const item = toListItem(entry);
    if (item.label.length > longest.length) longest = item.label;
    rows.push({ type: 'option', key: keyOf(item.value), item, index: index++, group });
  };
  for (const [place, entry] of items.entries()) {
    if (isSeparator(entry)) {
      rows.push({ type: 'separator', key: `\0separator-${place}` });
    } else if (isGroup(entry)) {
      const { label } = entry;
      if (label) rows.push({ type: 'label', key: `\0label-${place}`, label, group: place });
      for (const item of entry.items) add(item, place);
    } else {
      add(entry);
    }
  }
  return { rows, longest };
}
