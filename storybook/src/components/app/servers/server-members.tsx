/** A server's people and bans, each with what the viewer may do about them. */
import { Ellipsis } from 'lucide-react';
import type { BanRecord } from '#backend/records/server.ts';
import {
  MemberGroupLabel,
  MemberIdentity,
} from '#storybook/src/components/app/people/member-identity.tsx';
import {
  type MemberActions,
  MemberMenu,
  type MemberMenuProps,
  type ServerMemberRow,
} from '#storybook/src/components/app/servers/member-menu.tsx';
import { LongRows } from '#storybook/src/components/app/settings/long-rows.tsx';
import { LANDED } from '#storybook/src/components/app/settings/setting-row.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * A bot as its row needs it. The whole row goes back through `onRemoveBot`, while `onPauseBot`
 * gets only the id and the new state.
 */
export type ServerBotRow = {
  id: string;
  member: MemberLook;
  /**
   * Shown as the note beside the name.
   */
  job?: string | undefined;
  /**
   * Mutes the row, adds the "Paused" badge and turns the menu's first item from Pause into Resume.
   */
  paused: boolean;
  /**
   * Decided by the caller for each bot; the list itself doesn't work it out from `can`.
   */
  canManage: boolean;
};

/**
 * The menu needs both of these. If either is missing, no bot gets a menu, even where `canManage`
 * is true.
 */
type BotActions = {
  /**
   * `paused` is the state to go to, not the present one: for a running bot it is called with true.
   */
  onPauseBot?: ((id: string, paused: boolean) => void) | undefined;
  onRemoveBot?: ((row: ServerBotRow) => void) | undefined;
};

type ServerMembersProps = MemberActions &
  BotActions & {
    /**
     * Looked up in `members` to find the viewer's own row.
     */
    meId: string;
    /** What the viewer holds here. */
    can: readonly string[];
    members: readonly ServerMemberRow[];
    /**
     * Undefined and an empty list look the same: the section and its heading are left out. This
     * holds for `bans` too.
     */
    bots?: readonly ServerBotRow[] | undefined;
    bans?: readonly BanRecord[] | undefined;
    /** The button waits for it. */
    onUnban: (id: string) => unknown;
    /** The anchor that the page opens at. */
    at?: string | undefined;
  };

/** The anchor of somebody's row. */
export const memberAnchor = (id: string) => `member-${id}`;

const ROW = 'flex min-h-13 min-w-0 flex-wrap items-center gap-2 py-2';
/** Where they don't fit beside the name, they go below it together. */
const BUTTONS = 'ms-auto flex min-w-0 flex-wrap items-center justify-end gap-2 empty:hidden';
/**
 * For the plain lists of bots and bans, where `first:` can drop the top border. The people list
 * goes by the row's index instead, since LongRows doesn't draw every row of a long list and the
 * first one drawn needn't be the first person.
 */
const FURTHER = `${ROW} border-t first:border-t-0`;

/** Whoever has no menu leaves its place free, where others have one. */
const ALIGNED = 'in-[ul:has([aria-haspopup=menu])]:not-has-[[aria-haspopup=menu]]:pe-9';

/**
 * Draws people, bots and bans one below the other. The props for bots, bans and position are taken
 * out by name, and what remains in `actions` is spread into each Member and on to its menu. A new
 * member action therefore needs no change here. `findIndex` gives LongRows -1 when `at` is missing
 * or names nobody among the members, as with a bot's anchor.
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
  at,
  ...actions
}: ServerMembersProps) {
  // Undefined if the viewer isn't among the members. Then no row counts as their own, and each one
  // gets a Message button.
  const me = members.find(({ id }) => id === meId);
  return (
    <div className="flex min-w-0 flex-col gap-4">
      <LongRows at={members.findIndex(({ id }) => memberAnchor(id) === at)}>
        {members.map((row, index) => (
          <div
            key={row.id}
            data-setting={memberAnchor(row.id)}
            className={cn(ROW, ALIGNED, LANDED, index > 0 && 'border-t')}
          >
            <Member {...actions} row={row} me={me} can={can} />
          </div>
        ))}
      </LongRows>
      {!!bots?.length && (
        <section>
          <MemberGroupLabel label="Bots" count={bots.length} />
          <ul>
            {bots.map((bot) => (
              <li
                key={bot.id}
                data-setting={memberAnchor(bot.id)}
                className={`${FURTHER} ${LANDED}`}
              >
                <MemberIdentity
                  member={bot.member}
                  note={bot.job}
                  muted={bot.paused}
                  className="min-w-48"
                  badges={
                    bot.paused && (
                      <Badge variant="outline" className="shrink">
                        Paused
                      </Badge>
                    )
                  }
                />
                <div className={BUTTONS}>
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
                </div>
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
              <li key={id} className={FURTHER}>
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
                  data-agent-confirm={`Lets ${name} join this server again`}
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

/**
 * The menu for pausing or removing a bot. Pausing passes `!paused`, so a paused bot is resumed by
 * a call with false. Removing passes the whole row.
 */
function BotMenu({ bot, onPauseBot, onRemoveBot }: BotActions & { bot: ServerBotRow }) {
  const { id, member, paused, canManage } = bot;
  // Returning null matters for the layout too: with no Permissions button either, the surrounding
  // box is empty and `empty:hidden` takes it away.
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
        <DropdownMenuItem
          data-agent-confirm={`${paused ? 'Resumes' : 'Pauses'} ${member.name} for everybody`}
          onSelect={() => onPauseBot(id, !paused)}
        >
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

/**
 * One person's row: identity and badges, then the buttons. It is a component of its own so that
 * each row can call `useDeadline`; a hook can't be called inside the loop over members.
 */
function Member(props: MemberMenuProps) {
  // `props` is kept whole because MemberMenu takes the same ones.
  const { row, me, can, onOpen, onMessage } = props;
  const { id, member, role, roles, timeout } = row;
  const { name } = member;
  // The badge follows this and not `timeout` itself, which may still hold a time that has passed.
  const timedOut = useDeadline(timeout);
  // With `me` undefined this compares with undefined and is false for each row.
  const isMe = id === me?.id;
  const title = titleOf(row);
  // People may always open their own permissions if `onOpen` is given; those of others need
  // 'can_manage_roles'. Nobody can message themselves. The key on MemberMenu is made of the role
  // and the roles, so when someone becomes a moderator it goes from "member " to "member
  // moderator", and React mounts a new menu without the old one's state.
  return (
    <>
      <MemberIdentity
        member={member}
        className="min-w-48"
        badges={
          <>
            {title && <Badge variant="secondary">{title}</Badge>}
            {timedOut && <Badge variant="outline">Timed out</Badge>}
          </>
        }
      />
      <div className={BUTTONS}>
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
        <MemberMenu key={`${role} ${roles}`} {...props} />
      </div>
    </>
  );
}

/**
 * The highest standing wins, so the order of the checks matters: an admin who also has 'moderator'
 * among their roles is shown as Admin. Undefined, for everybody else, leaves out the badge.
 */
function titleOf({ role, roles }: ServerMemberRow) {
  if (role === 'owner') return 'Owner';
  if (role === 'admin') return 'Admin';
  return roles.includes('moderator') ? 'Moderator' : undefined;
}
