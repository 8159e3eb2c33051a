/** How an item part joins the list around it. */
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes, PartView } from '#weftkit/core/foundation/kernel/slot.ts';
import type { ValueSelection } from '#weftkit/core/foundation/lists/choice/value-selection.ts';
import type {
  ItemProps,
  ListboxEngine,
} from '#weftkit/core/foundation/lists/engine/listbox-types.ts';

/** The props of an item part. */
export const listItemProps = {
  value: { kind: typed<unknown>('key'), required: true },
  /** What the item says, where that isn't all of its text. */
  label: 'string',
  keywords: typed<readonly string[]>('list'),
  disabled: 'boolean',
  index: 'number',
  group: { kind: 'string', from: 'group.id' },
} as const;

export type ItemOwner = {
  readonly internal: {
    readonly listbox: ListboxEngine;
    /** What the item is being rendered with, which may be newer than what it was bound with. */
    itemProps(key: string): ItemProps | undefined;
  };
};

type Item<Api> = Pick<PartView<Api, ItemProps>, 'api' | 'key' | 'props'>;

/** Puts an item into its list. Gives the way out. */
export function registerItem(element: HTMLElement, item: Item<ItemOwner>) {
  const { listbox, itemProps } = item.api.internal;
  return listbox.register(item.key, element, () => itemProps(item.key) ?? item.props);
}

/** As `registerItem`, in a list that shows the labels of what is chosen. */
export function bindItem(
  element: HTMLElement,
  item: Item<
    ItemOwner & {
      readonly internal: { readonly selection: Pick<ValueSelection, 'isSelected' | 'queueLabels'> };
    }
  >,
) {
  const { selection } = item.api.internal;
  const leave = registerItem(element, item);
  if (selection.isSelected(item.key, item.props.value)) selection.queueLabels();
  return leave;
}

/** Tells a screen reader the place of an item in a list that renders only some of them. */
export const positionAttrs = (index: number | undefined, listbox: ListboxEngine): Attributes =>
  index === undefined
    ? {}
    : {
        'aria-posinset': String(index + 1),
        'aria-setsize': String(listbox.entries().length),
      };
