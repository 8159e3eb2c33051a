/*
 * Draws the toolbar that floats over the tickets while some are picked, and keeps no state of its
 * own. A choice in one of its two menus goes straight to `onStatus` or `onAssign`, and the caller
 * makes the change. While that runs, `pending` disables both menus and the Clear button and brings
 * up the spinner, so a second change can't start on top of the first.
 */
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  AssigneeItems,
  StatusItems,
} from '#storybook/src/components/app/project/tickets/status-items.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import type { Assignee } from '#storybook/src/lib/tickets/assignee.ts';

type SelectionBarProps = {
  readonly count: number;
  /**
   * True while a change to the picked tickets is under way.
   */
  readonly pending: boolean;
  readonly assignees: readonly Assignee[];
  readonly onStatus: (status: string) => void;
  /**
   * Gets null when "Unassigned" is chosen, otherwise the id of a person or bot.
   */
  readonly onAssign: (owner: string | null) => void;
  readonly onClear: () => void;
};

/** Changes all picked tickets alike. */
export const SelectionBar = ({
  count,
  pending,
  assignees,
  onStatus,
  onAssign,
  onClear,
}: SelectionBarProps) => (
  <div
    role="toolbar"
    aria-label="Selected tickets"
    className="absolute inset-x-2 bottom-4 z-3 mx-auto flex min-h-11 w-fit max-w-full flex-wrap items-center justify-center gap-1 rounded-xl bg-popover py-1 ps-4 pe-1.5 text-note shadow-float"
  >
    <span role="status" className="me-2 shrink-0 font-medium tabular-nums">
      {count} selected
    </span>
    <BarMenu label="Set status" disabled={pending}>
      <StatusItems onPick={onStatus} />
    </BarMenu>
    <BarMenu label="Assign" disabled={pending}>
      <AssigneeItems assignees={assignees} onPick={onAssign} />
    </BarMenu>
    <span aria-hidden="true" className="mx-1 h-4.5 w-px bg-border" />
    <Button variant="ghost" size="sm" disabled={pending} onClick={onClear}>
      Clear
    </Button>
    {pending && <QuietSpinner className="mx-1.5 text-muted-foreground" />}
  </div>
);

type BarMenuProps = { label: string; disabled: boolean; children: ReactNode };

/**
 * The trigger can still hold focus when disabled, so a keyboard user isn't thrown out of the
 * toolbar once `pending` turns true. The menu opens upwards because the bar sits at the bottom
 * edge.
 */
const BarMenu = ({ label, disabled, children }: BarMenuProps) => (
  <DropdownMenu>
    <DropdownMenuTrigger
      disabled={disabled}
      render={<Button variant="outline" size="sm" focusableWhenDisabled />}
    >
      {label}
      <ChevronDown aria-hidden="true" className="size-3.25 text-muted-foreground" />
    </DropdownMenuTrigger>
    <DropdownMenuContent side="top">{children}</DropdownMenuContent>
  </DropdownMenu>
);
