/*
 * Builds the entries for choosing a status or an assignee, and leaves the menu around them to the
 * caller. Both components have two forms: with a `value` they draw a radio group that marks the
 * current choice, and without one they draw plain items. Either way the choice comes back through
 * `onPick`, and the entries carry the `CONFIRM` attribute. Assignee ids are wrapped for use as
 * radio values and unwrapped again before `onPick` sees them.
 */
import { TICKET_STATUSES, type TicketStatus } from '#backend/records/project.ts';
import {
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import type { Assignee } from '#storybook/src/lib/tickets/assignee.ts';
import { statusMark } from '#storybook/src/lib/tickets/status-mark.tsx';

type StatusItemsProps = {
  /** Without it, none is marked as chosen: the tickets may differ. */
  readonly value?: string;
  readonly onPick: (status: TicketStatus) => void;
};

/** Everybody in the project sees it. */
const CONFIRM = { 'data-agent-confirm': 'Changes tickets as you' };

/**
 * Built once when the module loads, so all menus share the same marks and labels in the order of
 * `TICKET_STATUSES`.
 */
const STATUSES = TICKET_STATUSES.map((status) => ({
  status,
  content: (
    <>
      {statusMark(status)}
      {projectStatus(status)}
    </>
  ),
}));

/** The statuses that a ticket can be given, in whatever menu. */
export const StatusItems = ({ value, onPick }: StatusItemsProps) =>
  value === undefined ? (
    STATUSES.map(({ status, content }) => (
      <DropdownMenuItem key={status} {...CONFIRM} onSelect={() => onPick(status)}>
        {content}
      </DropdownMenuItem>
    ))
  ) : (
    <DropdownMenuRadioGroup value={value} onValueChange={(next) => onPick(next as TicketStatus)}>
      {STATUSES.map(({ status, content }) => (
        <DropdownMenuRadioItem key={status} {...CONFIRM} signed closeOnSelect value={status}>
          {content}
        </DropdownMenuRadioItem>
      ))}
    </DropdownMenuRadioGroup>
  );

type AssigneeItemsProps = {
  readonly assignees: readonly Assignee[];
  /** Null for nobody; without it, none is marked as chosen. */
  readonly value?: string | null;
  readonly onPick: (owner: string | null) => void;
};

/**
 * Stands for null among the radio values, which are strings here.
 */
const NOBODY = 'nobody';
/**
 * The prefix keeps ids apart from `NOBODY`: an assignee whose id is "nobody" becomes "id:nobody"
 * and can't be taken for "Unassigned".
 */
const keyOf = (id: string) => `id:${id}`;

/** Everybody whom a ticket can be given to. */
export function AssigneeItems({ assignees, value, onPick }: AssigneeItemsProps) {
  // A list without members is dropped, so no heading stands over nothing.
  const lists = [
    { label: 'People', members: assignees.filter(({ kind }) => kind === 'human') },
    { label: 'Bots', members: assignees.filter(({ kind }) => kind === 'bot') },
  ].filter(({ members }) => members.length);
  // Only undefined leads here. Null is a real choice and goes on to the radio group, where it
  // marks "Unassigned".
  if (value === undefined) {
    return (
      <>
        <DropdownMenuItem {...CONFIRM} onSelect={() => onPick(null)}>
          Unassigned
        </DropdownMenuItem>
        {lists.map(({ label, members }) => (
          <DropdownMenuGroup key={label}>
            <DropdownMenuLabel>{label}</DropdownMenuLabel>
            {members.map(({ id, name }) => (
              <DropdownMenuItem key={id} {...CONFIRM} onSelect={() => onPick(id)}>
                {name}
              </DropdownMenuItem>
            ))}
          </DropdownMenuGroup>
        ))}
      </>
    );
  }
  // The id "u7" goes in as "id:u7", and `slice(3)` cuts off those three characters to give
  // `onPick` "u7" again. Whoever changes the prefix in `keyOf` must change that number too.
  return (
    <DropdownMenuRadioGroup
      value={value === null ? NOBODY : keyOf(value)}
      onValueChange={(next) => onPick(next === NOBODY ? null : String(next).slice(3))}
    >
      <DropdownMenuRadioItem {...CONFIRM} closeOnSelect value={NOBODY}>
        Unassigned
      </DropdownMenuRadioItem>
      {lists.map(({ label, members }) => (
        <DropdownMenuGroup key={label}>
          <DropdownMenuLabel>{label}</DropdownMenuLabel>
          {members.map(({ id, name }) => (
            <DropdownMenuRadioItem key={id} {...CONFIRM} closeOnSelect value={keyOf(id)}>
              {name}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuGroup>
      ))}
    </DropdownMenuRadioGroup>
  );
}
