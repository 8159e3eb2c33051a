import type { ReactElement, ReactNode } from 'react';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuTrigger,
} from '#storybook/src/components/ui/context-menu.tsx';

type WithMenuProps = {
  /** Its entries; without them the child stays as it is. */
  menu: ReactNode;
  children: ReactElement;
};

/** Gives a row its context menu. */
export function WithMenu({ menu, children }: WithMenuProps) {
  if (!menu) return children;
  return (
    <ContextMenu>
      <ContextMenuTrigger render={children} />
      <ContextMenuContent>{menu}</ContextMenuContent>
    </ContextMenu>
  );
}
