import { type ComponentType, type CSSProperties, type ReactNode, useState } from 'react';
import { LongItems } from '#weftkit/bindings/long-items.tsx';
import {
  isGroup,
  isSeparator,
  type ListData,
  type ListItem,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';
import { isLong } from '#weftkit/core/foundation/lists/parts/option-rows.ts';
import type { RowsOwner } from '#weftkit/core/foundation/lists/parts/rows-in-view.ts';

type WithChildren = { readonly children?: ReactNode };

/** The components of a control that its list is made of. */
export type ListParts = {
  readonly Item: ComponentType<
    Omit<ListItem, 'type'> & WithChildren & { readonly index?: number | undefined }
  >;
  readonly Group: ComponentType<WithChildren & { readonly style?: CSSProperties }>;
  readonly GroupLabel: ComponentType<WithChildren>;
  readonly Separator: ComponentType;
};

/** What an item shows, where that isn't just its label. */
export type ItemContent = (item: ListItem) => ReactNode;

type ListItemsProps = {
  readonly items: ListData;
  readonly parts: ListParts;
  /** Tells a value from the others of the list. */
  readonly keyOf: (value: unknown) => string;
  /** The list that they belong to. With it, of very many only those near the view are drawn. */
  readonly list?: RowsOwner | undefined;
  readonly children?: ItemContent | undefined;
};

const showLabel: ItemContent = ({ label }) => label;

/** Shows a list that is given as data. */
export function ListItems({ list, ...props }: ListItemsProps) {
  // A long one stays so while a search shortens it: drawn in the other way, all rows would begin anew.
  const [wasLong, setWasLong] = useState(false);
  const isLongNow = wasLong || isLong(props.items);
  if (isLongNow !== wasLong) setWasLong(true);
  return list && isLongNow ? (
    <LongItems {...props} list={list} content={props.children ?? showLabel} />
  ) : (
    <WholeItems {...props} />
  );
}

const WholeItems = ({
  items,
  parts,
  keyOf,
  children: content = showLabel,
}: Omit<ListItemsProps, 'list'>) =>
  items.map((entry, index) => {
    // Two groups may have one label, and separators have none.
    const place = typeof entry === 'string' ? entry : `${entry.type}-${index}`;
    if (isGroup(entry)) {
      return (
        <parts.Group key={place}>
          {entry.label && <parts.GroupLabel>{entry.label}</parts.GroupLabel>}
          <WholeItems items={entry.items} parts={parts} keyOf={keyOf}>
            {content}
          </WholeItems>
        </parts.Group>
      );
    }
    if (isSeparator(entry)) return <parts.Separator key={place} />;
    const item = toListItem(entry);
    const { value, label, disabled, keywords, confirm } = item;
    return (
      <parts.Item
        key={keyOf(value)}
        value={value}
        label={label}
        disabled={disabled}
        {...(keywords && { keywords })}
        {...(confirm && { 'data-agent-confirm': confirm })}
      >
        {content(item)}
      </parts.Item>
    );
  });
