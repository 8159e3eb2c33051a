/** What one of a server's people may do about another. */
import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { isBelow, mayChangeRole } from '#backend/permission-names/ranks.ts';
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

export type ServerMemberRow = Pick<MemberRecord, 'id' | 'role' | 'roles' | 'timeout'> & {
  member: MemberLook;
  guest: boolean;
};

export type MemberActions = {
  /** Opens what the person may do. */
  onOpen?: ((id: string) => void) | undefined;
  onMessage: (id: string) => void;
  onRole: (id: string, role: 'admin' | 'moderator', on: boolean) => void;
  /** 0 ends it. */
  onTimeout: (id: string, minutes: number) => void;
  onRemove: (row: ServerMemberRow) => void;
  onBan: (row: ServerMemberRow) => void;
  onReport?: ((row: ServerMemberRow) => void) | undefined;
  onResetCode?: ((row: ServerMemberRow) => void) | undefined;
};

export type MemberMenuProps = MemberActions & {
  row: ServerMemberRow;
  /** Nothing for a viewer who isn't among them. */
  me: ServerMemberRow | undefined;
  can: readonly PermissionName[];
};

const isTimedOut = (timeout: number | null) => timeout !== null && timeout > Date.now();

/** Nothing where it would be empty. */
export function MemberMenu({ row, me, can, onReport, onResetCode, ...actions }: MemberMenuProps) {
  const { name } = row.member;
  if (!me || row.id === me.id) return null;

  const may = (role: 'admin' | 'moderator') => mayChangeRole(row, me, can, role);
  const holds = (...names: PermissionName[]) => names.some((each) => can.includes(each));
  const isUnder = isBelow(row, me);
  const moderated = isUnder && (may('moderator') || holds('can_kick', 'can_ban', 'can_timeout'));
  if (!moderated && !onReport) return null;

  const times = moderated && holds('can_timeout');
  const groups: ReactNode[] = [
    (may('admin') || may('moderator')) && (
      <RoleItems key="roles" row={row} may={may} onRole={actions.onRole} />
    ),
    (times || (onResetCode && !row.guest)) && (
      <ResetAndTimeout
        key="codes"
        row={row}
        times={times}
        onResetCode={onResetCode}
        onTimeout={actions.onTimeout}
      />
    ),
    moderated && holds('can_kick', 'can_ban') && (
      <RemoveItems key="remove" row={row} holds={holds} {...actions} />
    ),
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
  may: (role: 'admin' | 'moderator') => boolean;
};

function RoleItems({ row: { id, role, roles, member }, may, onRole }: RoleItemsProps) {
  const { name } = member;
  const isAdmin = role === 'admin';
  const isModerator = roles.includes('moderator');
  return (
    <>
      {may('admin') && (
        <DropdownMenuItem
          data-agent-confirm={
            isAdmin ? `Takes admin away from ${name}` : `Makes ${name} an admin of this server`
          }
          onSelect={() => onRole(id, 'admin', !isAdmin)}
        >
          {isAdmin ? 'Remove admin' : 'Make admin'}
        </DropdownMenuItem>
      )}
      {may('moderator') && (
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
  times: boolean;
};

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
          <DropdownMenuSubTrigger
            data-agent-confirm={`Stops ${member.name} from talking for a while`}
          >
            Time out
          </DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            {TIMEOUTS.map(([label, minutes]) => (
              <DropdownMenuItem key={minutes} onSelect={() => onTimeout(id, minutes)}>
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
  holds: (name: PermissionName) => boolean;
};

const RemoveItems = ({ row, holds, onRemove, onBan }: RemoveItemsProps) => (
  <>
    {holds('can_kick') && (
      <DropdownMenuItem
        variant="destructive"
        data-agent-confirm={`Removes ${row.member.name} from this server`}
        onSelect={() => onRemove(row)}
      >
        Remove
      </DropdownMenuItem>
    )}
    {holds('can_ban') && (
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
