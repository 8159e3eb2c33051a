/** What one of a server's people may do about another. */
import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import { actsOn } from '#backend/permission-names/ranks.ts';
import type { MemberRecord } from '#backend/records/server.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** In minutes. */
const TIMEOUTS: readonly (readonly [label: string, minutes: number])[] = [
  ['5 minutes', 5],
  ['1 hour', 60],
  ['1 day', 1440],
  ['1 week', 10_080],
];

/**
 * The timeout is a moment in milliseconds or null, as isTimedOut compares it with the clock.
 */
export type ServerMemberRow = Pick<MemberRecord, 'id' | 'role' | 'roles' | 'timeout'> & {
  member: MemberLook;
  guest: boolean;
};

export type MemberActions = {
  /** Opens what the person may do. */
  onOpen?: ((id: string) => void) | undefined;
  onMessage: (id: string) => void;
  /**
   * The on flag is the state wanted, not the present one, so the menu passes the opposite of what
   * the row shows.
   */
  onRole: (id: string, role: 'admin' | 'moderator', on: boolean) => void;
  /** 0 ends it. */
  onTimeout: (id: string, minutes: number) => void;
  /**
   * Gets the whole row rather than the id, as do the ban, report and reset code handlers.
   */
  onRemove: (row: ServerMemberRow) => void;
  onBan: (row: ServerMemberRow) => void;
  /**
   * Leaving this out removes the "Report" item.
   */
  onReport?: ((row: ServerMemberRow) => void) | undefined;
  /**
   * Offered only for rows that aren't guests, and left out when there is no handler.
   */
  onResetCode?: ((row: ServerMemberRow) => void) | undefined;
};

export type MemberMenuProps = MemberActions & {
  row: ServerMemberRow;
  /** Nothing for a viewer who isn't among them. */
  me: ServerMemberRow | undefined;
  /**
   * Goes to actsOn as it is, together with both rows.
   */
  can: readonly string[];
};

/**
 * Taken from what actsOn returns, so the item groups follow any change to it.
 */
type Acts = ReturnType<typeof actsOn>;

/**
 * A timeout that has passed but is still stored counts as over. The clock is read while rendering,
 * so an open menu doesn't change by itself when the time runs out.
 */
const isTimedOut = (timeout: number | null) => timeout !== null && timeout > Date.now();

/** Nothing where it would be empty. */
export function MemberMenu({ row, me, can, onReport, onResetCode, ...actions }: MemberMenuProps) {
  const { name } = row.member;
  // Nobody gets a menu for themselves. Past this line me is known, which the call to actsOn relies
  // on.
  if (!me || row.id === me.id) return null;

  const may = actsOn(row, me, can);
  const moderated = may.moderator || may.timeout || may.remove || may.ban;
  if (!moderated && !onReport) return null;

  // Each entry is either one group of items or a falsy value, in the order they appear. The falsy
  // ones are filtered out before separators are added, so a line stands only between two groups.
  // With just the remove and report groups left, the menu reads remove, line, report.
  const groups: ReactNode[] = [
    (may.admin || may.moderator) && (
      <RoleItems key="roles" row={row} may={may} onRole={actions.onRole} />
    ),
    (may.timeout || (onResetCode && !row.guest)) && (
      <ResetAndTimeout
        key="codes"
        row={row}
        times={may.timeout}
        onResetCode={onResetCode}
        onTimeout={actions.onTimeout}
      />
    ),
    (may.remove || may.ban) && <RemoveItems key="remove" row={row} may={may} {...actions} />,
    onReport && (
      <DropdownMenuItem key="report" onSelect={() => onReport(row)}>
        Report
      </DropdownMenuItem>
    ),
  ];
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`Moderate ${name}`}
        render={<Button variant="ghost" size="icon-sm" />}
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {groups.filter(Boolean).flatMap((group, index) =>
          // biome-ignore lint/suspicious/noArrayIndexKey: a line belongs to its place between groups
          index ? [<DropdownMenuSeparator key={index} />, group] : [group],
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

type RoleItemsProps = Pick<MemberActions, 'onRole'> & {
  row: ServerMemberRow;
  may: Acts;
};

/**
 * Draws each role's item only where may allows it. One item serves both directions: its words, its
 * confirm text and the value it sends all turn on whether the member has the role now.
 */
function RoleItems({ row: { id, role, roles, member }, may, onRole }: RoleItemsProps) {
  const { name } = member;
  const isAdmin = role === 'admin';
  // Moderator is looked up in the list of roles, while admin is a value of the single role field,
  // so a member can have both.
  const isModerator = roles.includes('moderator');
  return (
    <>
      {may.admin && (
        <DropdownMenuItem
          data-agent-confirm={
            isAdmin ? `Takes admin away from ${name}` : `Makes ${name} an admin of this server`
          }
          onSelect={() => onRole(id, 'admin', !isAdmin)}
        >
          {isAdmin ? 'Remove admin' : 'Make admin'}
        </DropdownMenuItem>
      )}
      {may.moderator && (
        <DropdownMenuItem
          data-agent-confirm={
            isModerator
              ? `Takes moderator away from ${name}`
              : `Makes ${name} a moderator of this server`
          }
          onSelect={() => onRole(id, 'moderator', !isModerator)}
        >
          {isModerator ? 'Remove moderator' : 'Make moderator'}
        </DropdownMenuItem>
      )}
    </>
  );
}

type ResetAndTimeoutProps = Pick<MemberActions, 'onResetCode' | 'onTimeout'> & {
  row: ServerMemberRow;
  /**
   * Whether the viewer may time this member out. The reset code item doesn't depend on it, so this
   * group can appear with that item alone.
   */
  times: boolean;
};

/**
 * A member whose timeout is still running gets "Remove timeout", which sends 0 minutes. Others get
 * the submenu of lengths, where "1 day" sends 1440.
 */
function ResetAndTimeout({ row, times, onResetCode, onTimeout }: ResetAndTimeoutProps) {
  const { id, guest, timeout, member } = row;
  return (
    <>
      {onResetCode && !guest && (
        <DropdownMenuItem
          data-agent-confirm={`Makes a code that lets ${member.name} reset their password`}
          onSelect={() => onResetCode(row)}
        >
          Make a reset code
        </DropdownMenuItem>
      )}
      {times && isTimedOut(timeout) && (
        <DropdownMenuItem
          data-agent-confirm={`Lets ${member.name} talk again`}
          onSelect={() => onTimeout(id, 0)}
        >
          Remove timeout
        </DropdownMenuItem>
      )}
      {times && !isTimedOut(timeout) && (
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>Time out</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            {TIMEOUTS.map(([label, minutes]) => (
              <DropdownMenuItem
                key={minutes}
                data-agent-confirm={`Stops ${member.name} from talking for a while`}
                onSelect={() => onTimeout(id, minutes)}
              >
                {label}
              </DropdownMenuItem>
            ))}
          </DropdownMenuSubContent>
        </DropdownMenuSub>
      )}
    </>
  );
}

type RemoveItemsProps = Pick<MemberActions, 'onRemove' | 'onBan'> & {
  row: ServerMemberRow;
  may: Acts;
};

/**
 * Removing and banning are allowed separately, so either item can stand here alone. Both only pass
 * the row on, and what follows is up to the handlers.
 */
const RemoveItems = ({ row, may, onRemove, onBan }: RemoveItemsProps) => (
  <>
    {may.remove && (
      <DropdownMenuItem
        variant="destructive"
        data-agent-confirm={`Removes ${row.member.name} from this server`}
        onSelect={() => onRemove(row)}
      >
        Remove
      </DropdownMenuItem>
    )}
    {may.ban && (
      <DropdownMenuItem
        variant="destructive"
        data-agent-confirm={`Bans ${row.member.name} from this server`}
        onSelect={() => onBan(row)}
      >
        Ban
      </DropdownMenuItem>
    )}
  </>
);
