import { cloneElement, type ReactElement, type ReactNode } from 'react';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
} from '#storybook/src/components/ui/context-menu.tsx';
import { HandleScope, useNearest } from '#weftkit/bindings/scope.tsx';
import { menu as anyMenu } from '#weftkit/core/components/menu/menu.ts';

type WithMenuProps = {
  /** Its entries; without them the child stays as it is. */
  menu: ReactNode;
  children: ReactElement;
};

/** Gives a row its context menu. */
export function WithMenu({ menu, children }: WithMenuProps) {
  const around = useNearest(anyMenu);
  if (!menu) return children;
  return (
    <ContextMenu>
      <ContextMenuTrigger render={around ? <ItemOf menu={around} item={children} /> : children} />
      <ContextMenuContent>{menu}</ContextMenuContent>
    </ContextMenu>
  );
}

type ItemOfProps = { menu: object; item: ReactElement };

/** A row that is an item of a menu itself stays one: a press closes that menu. */
const ItemOf = ({ menu, item, ...props }: ItemOfProps) => (
  <HandleScope handle={menu}>{cloneElement(item, props)}</HandleScope>
);
