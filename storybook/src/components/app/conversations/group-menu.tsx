import type { ReactNode } from 'react';
import { MenuOfName } from '#storybook/src/components/app/server-menu.tsx';
import {
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

type GroupMenuProps = {
  readonly name: string;
  readonly defaultOpen?: boolean;
  readonly notifyItems?: ReactNode;
  readonly onAddPeople: () => void;
  readonly onRename: () => void;
  readonly onLeave: () => void;
};

/** A group's name, with what can be done about the group behind it. */
export const GroupMenu = ({
  name,
  defaultOpen,
  notifyItems,
  onAddPeople,
  onRename,
  onLeave,
}: GroupMenuProps) => (
  <MenuOfName name={name} defaultOpen={defaultOpen}>
    <DropdownMenuContent align="start">
      <DropdownMenuItem onSelect={onAddPeople}>Add people</DropdownMenuItem>
      <DropdownMenuItem onSelect={onRename}>Rename group</DropdownMenuItem>
      {notifyItems && <DropdownMenuSeparator />}
      {notifyItems}
      <DropdownMenuSeparator />
      <DropdownMenuItem
        variant="destructive"
        data-agent-confirm="Leaves this group chat"
        onSelect={onLeave}
      >
        Leave group
      </DropdownMenuItem>
    </DropdownMenuContent>
  </MenuOfName>
);
