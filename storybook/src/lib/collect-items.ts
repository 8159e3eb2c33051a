import { Children, type ComponentType, isValidElement, type ReactNode } from 'react';
import type { ListItem } from '#weftkit/core/foundation/lists/engine/list-data.ts';

type ItemProps = {
  readonly value?: unknown;
  readonly label?: string;
  readonly disabled?: boolean;
  readonly children?: ReactNode;
};

/** The options among `children`, at any depth, so that a select knows their labels while it is closed. */
export function collectItems(children: ReactNode, Item: ComponentType<never>): ListItem[] {
  return Children.toArray(children).flatMap((child) => {
    if (!isValidElement<ItemProps>(child)) return [];
    const { value, label, disabled, children: inside } = child.props;
    if (child.type !== Item) return collectItems(inside, Item);
    return typeof value === 'string' ? [{ value, label: label ?? textOf(inside), disabled }] : [];
  });
}

/** What can be read of it. */
export function textOf(node: ReactNode): string {
  if (typeof node === 'string' || typeof node === 'number') return String(node);
  if (Array.isArray(node)) return node.map(textOf).join('');
  return isValidElement<ItemProps>(node) ? textOf(node.props.children) : '';
}
