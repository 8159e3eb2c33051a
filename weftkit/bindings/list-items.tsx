import type { ComponentType, ReactNode } from 'react';
import {
  isGroup,
  isSeparator,
  type ListData,
  type ListItem,
  toListItem,
} from '#weftkit/core/foundation/lists/engine/list-data.ts';

type WithChildren = { readonly children?: ReactNode };

/** The components of a control that its list is made of. */
export type ListParts = {
  readonly Item: ComponentType<Omit<ListItem, 'type'> & WithChildren>;
  readonly Group: ComponentType<WithChildren>;
  readonly GroupLabel: ComponentType<WithChildren>;
  readonly Separator: ComponentType;
};

/** What an item shows, where that isn't just its label. */
export type ItemContent = (item: ListItem) => ReactNode;

export type ListItemsProps = {
  readonly items: ListData;
  readonly parts: ListParts;
  /** Tells a value from the others of the list. */
  readonly keyOf: (value: unknown) => string;
  readonly children?: ItemContent | undefined;
};

/** Shows a list that is given as data. */
export const ListItems = ({ items, parts, keyOf, children: content }: ListItemsProps) =>
  items.map((entry, index) => {
    // Two groups may have one label, and separators have none.
    const place = typeof entry === 'string' ? entry : `${entry.type}-${index}`;
    if (isGroup(entry)) {
      return (
        <parts.Group key={place}>
          {entry.label && <parts.GroupLabel>{entry.label}</parts.GroupLabel>}
          <ListItems items={entry.items} parts={parts} keyOf={keyOf}>
            {content}
          </ListItems>
        </parts.Group>
      );
    }
    if (isSeparator(entry)) return <parts.Separator key={place} />;
    const item = toListItem(entry);
    const { value, label, disabled, keywords } = item;
    return (
      <parts.Item
        key={keyOf(value)}
        value={value}
        label={label}
        disabled={disabled}
        {...(keywords && { keywords })}
      >
        {content ? content(item) : item.label}
      </parts.Item>
    );
  });
