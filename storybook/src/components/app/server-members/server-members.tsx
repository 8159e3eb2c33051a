/** A server's people and bans, each with what the viewer may do about them. */
import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import type { PermissionName } from '#backend/permission-names/index.ts';
import { isBelow, mayChangeRole } from '#backend/permission-names/ranks.ts';
import type { BanRecord, MemberRecord } from '#backend/records/server.ts';
import {
  MemberGroupLabel,
  MemberIdentity,
} from '#storybook/src/components/app/member-identity.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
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
 * The fields from the record decide what the menu offers; `member` is what the row shows.
 */
export type ServerMemberRow = Pick<MemberRecord, 'id' | 'role' | 'roles' | 'timeout'> & {
  member: MemberLook;
  /**
   * A guest is never offered a reset code.
   */
  guest: boolean;
};

/**
 * The optional callbacks double as switches: where `onOpen`, `onReport` or `onResetCode` is
 * missing, its button or menu item isn't shown at all.
 */
type Actions = {
  /** Opens what the person may do. */
  onOpen?: ((id: string) => void) | undefined;
  onMessage: (id: string) => void;
  /**
   * `on` is the state wanted: true gives the role and false takes it away.
   */
  onRole: (id: string, role: 'admin' | 'moderator', on: boolean) => void;
  /** 0 ends it. */
  onTimeout: (id: string, minutes: number) => void;
  /**
   * Gets the whole row, not just the id, so the receiver also has the name and roles at hand.
   */
  onRemove: (row: ServerMemberRow) => void;
  onBan: (row: ServerMemberRow) => void;
  onReport?: ((row: ServerMemberRow) => void) | undefined;
  onResetCode?: ((row: ServerMemberRow) => void) | undefined;
};

export type ServerBotRow = {
  id: string;
  member: MemberLook;
  job?: string | undefined;
  paused: boolean;
  /**
   * Decides on its own whether the bot gets a menu; the viewer's `can` isn't asked for that.
   */
  canManage: boolean;
};

/**
 * The menu needs both: with only one of them given, no bot shows a menu.
 */
type BotActions = {
  /**
   * `paused` is the state wanted, so a running bot sends true.
   */
  onPauseBot?: ((id: string, paused: boolean) => void) | undefined;
  onRemoveBot?: ((row: ServerBotRow) => void) | undefined;
};

type ServerMembersProps = Actions &
  BotActions & {
    /**
     * May be an id that `members` lacks, for a viewer who looks on from outside.
     */
    meId: string;
    /** What the viewer holds here. */
    can: readonly string[];
    members: readonly ServerMemberRow[];
    bots?: readonly ServerBotRow[] | undefined;
    bans?: readonly BanRecord[] | undefined;
    onUnban: (id: string) => void;
  };

const ROW = 'flex min-h-13 min-w-0 flex-wrap items-center gap-2 border-t first:border-t-0';

/**
 * Draws members, bots and bans as three lists, leaving out the last two when they are empty or
 * missing. The callbacks for members are gathered in `actions` and handed on whole, so a new one
 * added to `Actions` reaches `Member` without a change here. Nothing is changed locally: every
 * click is reported, and the lists follow the props.
 */
export function ServerMembers({
  meId,
  can,
  members,
  bots,
  bans,
  onPauseBot,
  onRemoveBot,
  onUnban,
  ...actions
}: ServerMembersProps) {
  // The viewer's own row is needed to compare ranks with each member. If it isn't found, no member
  // gets an action menu, but the Message button stays on every row.
  const me = members.find(({ id }) => id === meId);
  return (
    <div className="grid gap-4">
      <ul className="min-w-0">
        {members.map((row) => (
          <li key={row.id} className={ROW}>
            <Member {...actions} row={row} me={me} can={can as readonly PermissionName[]} />
          </li>
        ))}
      </ul>
      {!!bots?.length && (
        <section>
          <MemberGroupLabel label="Bots" count={bots.length} />
          <ul>
            {bots.map((bot) => (
              <li key={bot.id} className={ROW}>
                <MemberIdentity
                  member={bot.member}
                  note={bot.job}
                  muted={bot.paused}
                  badges={bot.paused && <Badge variant="outline">Paused</Badge>}
                />
                {actions.onOpen && can.includes('can_manage_roles') && (
                  <Button
                    variant="outline"
                    size="sm"
                    aria-label={`What ${bot.member.name} can do`}
                    onClick={() => actions.onOpen?.(bot.id)}
                  >
                    Permissions
                  </Button>
                )}
                <BotMenu bot={bot} onPauseBot={onPauseBot} onRemoveBot={onRemoveBot} />
              </li>
            ))}
          </ul>
        </section>
      )}
      {!!bans?.length && (
        <section>
          <MemberGroupLabel label="Banned" count={bans.length} />
          <ul>
            {bans.map(({ id, name, reason }) => (
              <li key={id} className={ROW}>
                <span className="grid min-w-0 flex-1">
                  <bdi className="truncate font-medium text-note">{name}</bdi>
                  {reason && (
                    <span dir="auto" className="wrap-anywhere text-caption text-muted-foreground">
                      {reason}
                    </span>
                  )}
                </span>
                <Button
                  variant="outline"
                  size="sm"
                  aria-label={`Unban ${name}`}
                  onClick={() => onUnban(id)}
                >
                  Unban
                </Button>
              </li>
            ))}
          </ul>
        </section>
      )}
    </div>
  );
}

function BotMenu({ bot, onPauseBot, onRemoveBot }: BotActions & { bot: ServerBotRow }) {
  const { id, member, paused, canManage } = bot;
  // All three must hold, which also lets the items below call both callbacks without checking
  // again.
  if (!canManage || !onPauseBot || !onRemoveBot) return null;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`Manage ${member.name}`}
        render={<Button variant="ghost" size="icon-sm" />}
      >
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        <DropdownMenuItem onSelect={() => onPauseBot(id, !paused)}>
          {paused ? 'Resume' : 'Pause'}
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        <DropdownMenuItem
          variant="destructive"
          data-agent-confirm={`Removes ${member.name}: its sandbox, files and previews go`}
          onSelect={() => onRemoveBot(bot)}
        >
          Remove
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

type MemberProps = Actions & {
  row: ServerMemberRow;
  /** Nothing for a viewer who isn't among them. */
  me: ServerMemberRow | undefined;
  can: readonly PermissionName[];
};

/**
 * One row: who it is, then the buttons. Permissions show for oneself, or for anybody when the
 * viewer holds `can_manage_roles`, and Message for everybody else. The menu's key is built from
 * the roles, so giving or taking one mounts the menu afresh.
 */
function Member(props: MemberProps) {
  const { row, me, can, onOpen, onMessage } = props;
  const { id, member, role, roles, timeout } = row;
  const { name } = member;
  // Without a `me` this compares with undefined and is false for every row.
  const isMe = id === me?.id;
  const title = titleOf(row);
  return (
    <>
      <MemberIdentity
        member={member}
        className="min-w-48"
        badges={
          <>
            {title && <Badge variant="secondary">{title}</Badge>}
            {isTimedOut(timeout) && <Badge variant="outline">Timed out</Badge>}
          </>
        }
      />
      {onOpen && (isMe || can.includes('can_manage_roles')) && (
        <Button
          variant="outline"
          size="sm"
          aria-label={isMe ? 'What you can do' : `What ${name} can do`}
          onClick={() => onOpen(id)}
        >
          Permissions
        </Button>
      )}
      {!isMe && (
        <Button
          variant="outline"
          size="sm"
          aria-label={`Message ${name}`}
          onClick={() => onMessage(id)}
        >
          Message
        </Button>
      )}
      <ActionMenu key={`${role} ${roles}`} {...props} />
    </>
  );
}

/**
 * Only the highest title is given, so an admin who is also a moderator reads just "Admin". Plain
 * members get undefined and with it no badge. Moderator is looked up in `roles`, since it can
 * stand beside the main `role`.
 */
function titleOf({ role, roles }: ServerMemberRow) {
  if (role === 'owner') return 'Owner';
  if (role === 'admin') return 'Admin';
  return roles.includes('moderator') ? 'Moderator' : undefined;
}

/**
 * The timeout is a moment in milliseconds, compared with the clock at the time of rendering. One
 * that has passed counts like null, so an expired value needn't be cleared. Nothing here renders
 * again when it runs out, so the badge stays until something else causes a render.
 */
const isTimedOut = (timeout: number | null) => timeout !== null && timeout > Date.now();

/** Nothing where it would be empty. */
function ActionMenu({ row, me, can, onReport, onResetCode, ...actions }: MemberProps) {
  const { name } = row.member;
  // Without the viewer's own row there is no rank to compare with, and nobody moderates
  // themselves.
  if (!me || row.id === me.id) return null;

  // Binds the two rows and the viewer's permissions, so the items further down need only name the
  // role.
  const may = (role: 'admin' | 'moderator') => mayChangeRole(row, me, can, role);
  // One of the names is enough: `holds('can_kick', 'can_ban')` is true for somebody who may only
  // ban.
  const holds = (...names: PermissionName[]) => names.some((each) => can.includes(each));
  const isUnder = isBelow(row, me);
  // Rank and power are both needed. A viewer holding `can_kick` gets no moderation for a member
  // who isn't below them, and one who is above but holds none of these gets none either.
  const moderated = isUnder && (may('moderator') || holds('can_kick', 'can_ban', 'can_timeout'));
  // Reporting doesn't depend on rank, so with `onReport` the menu also appears for people whom the
  // viewer can't moderate.
  if (!moderated && !onReport) return null;

  // Kept apart from `moderated`, because somebody who may only kick must not see the timeouts.
  const times = moderated && holds('can_timeout');
  // Each entry is a whole group or a falsy value, and the order here is the order in the menu.
  // Every group checks its own conditions, since having a menu doesn't mean being allowed
  // everything in it.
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
  // Falsy groups are dropped first, so separators only stand between groups that exist. With
  // roles, removal and report left, the indexes are 0, 1 and 2, and lines come before the second
  // and third, never at the top.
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

type RoleItemsProps = Pick<Actions, 'onRole'> & {
  row: ServerMemberRow;
  may: (role: 'admin' | 'moderator') => boolean;
};

/**
 * Each item reads the present state and asks for the opposite: for an admin it says "Remove admin"
 * and sends false. The two roles are checked and switched independently, so a viewer may see one
 * item without the other.
 */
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

type ResetAndTimeoutProps = Pick<Actions, 'onResetCode' | 'onTimeout'> & {
  row: ServerMemberRow;
  /**
   * Whether the viewer may time this member out; the reset code doesn't depend on it.
   */
  times: boolean;
};

/**
 * Ending a timeout and starting one exclude each other, so a running timeout has to be removed
 * before another length can be chosen. Removing sends 0 minutes through the same callback that
 * starts one.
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

type RemoveItemsProps = Pick<Actions, 'onRemove' | 'onBan'> & {
  row: ServerMemberRow;
  /**
   * Asks about one permission at a time; the wider function of `ActionMenu`, which takes several
   * names, fits here as well.
   */
  holds: (name: PermissionName) => boolean;
};

/**
 * The group appears when either permission is held, so each item has to check its own again.
 * Otherwise somebody who may only kick would be offered a ban too.
 */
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
