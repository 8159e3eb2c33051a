/*
 * Offers what people can do with a group chat, in two places: the menu behind its name and the
 * menu of its row. Both are put together from the same two pieces, so that labels and conditions
 * stay alike, and leaving always comes last. The menu of the name can also hold notification
 * items, set off by separators.
 */
import type { ReactNode } from 'react';
import { MenuOfName } from '#storybook/src/components/app/servers/server-menu.tsx';
import {
  DropdownMenuItem,
  DropdownMenuSeparator,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

type GroupItemsProps = {
  /**
   * Undefined leaves the item out instead of disabling it.
   */
  onAddPeople: (() => void) | undefined;
  onRename: () => void;
  onLeave: () => void;
};

type GroupMenuProps = GroupItemsProps & {
  name: string;
  notifyItems?: ReactNode;
  defaultOpen?: boolean;
};

/** The name of a group chat, with what its people can do about it. */
export const GroupMenu = ({
  name,
  notifyItems,
  onAddPeople,
  onRename,
  onLeave,
  defaultOpen,
}: GroupMenuProps) => (
  <MenuOfName name={name} defaultOpen={defaultOpen}>
    <ChangeItems onAddPeople={onAddPeople} onRename={onRename} />
    {notifyItems && <DropdownMenuSeparator />}
    {notifyItems}
    <DropdownMenuSeparator />
    <LeaveItem onLeave={onLeave} />
  </MenuOfName>
);

/** The same in the menu of its row. */
export const GroupItems = ({ onLeave, ...change }: GroupItemsProps) => (
  <>
    <ChangeItems {...change} />
    <LeaveItem onLeave={onLeave} />
  </>
);

/**
 * Used further up, which works because the components above call for it only when drawn, after the
 * whole module has run.
 */
const ChangeItems = ({ onAddPeople, onRename }: Omit<GroupItemsProps, 'onLeave'>) => (
  <>
    {onAddPeople && <DropdownMenuItem onSelect={onAddPeople}>Add people</DropdownMenuItem>}
    <DropdownMenuItem onSelect={onRename}>Rename group</DropdownMenuItem>
  </>
);

/**
 * Kept apart from the other items so that the menu of the name can put a separator, and
 * notification items, before it.
 */
const LeaveItem = ({ onLeave }: Pick<GroupItemsProps, 'onLeave'>) => (
  <DropdownMenuItem
    variant="destructive"
    data-agent-confirm="Leaves this group chat"
    onSelect={onLeave}
  >
    Leave group
  </DropdownMenuItem>
);
