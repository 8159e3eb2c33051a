/** Rows of a command list that lead to somebody or somewhere. */
import { Hash, type LucideIcon } from 'lucide-react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { ServerFace, type ServerLook } from '#storybook/src/components/app/servers/server-face.tsx';
import { CommandItem, type CommandItemProps } from '#storybook/src/components/ui/command.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

type Person = { member: MemberLook; unread?: boolean | undefined };
type Server = { server: ServerLook & { name: string }; unread?: boolean | undefined };
type Channel = {
  name: string;
  /** The name of its server. */
  server: string;
  /**
   * Stands in where there is no `mark`; left undefined, it becomes a hash.
   */
  icon?: LucideIcon | undefined;
  mark?: Mark | null | undefined;
  unread?: boolean | undefined;
};

/**
 * Children are taken out because each kind of row supplies its own line.
 */
type Row = Omit<CommandItemProps, 'children'>;

type PersonItemProps = Row &
  Person & {
    /** Only where people are picked rather than opened. */
    selected?: boolean | undefined;
  };

/**
 * Props not used here go on to the command item. `checked` comes after the spread and stays
 * undefined where people are only opened.
 */
export const PersonItem = ({ member, unread, selected, ...props }: PersonItemProps) => (
  <CommandItem {...props} checked={selected}>
    <PersonLine member={member} unread={unread} />
  </CommandItem>
);

/** What such a row shows, for lists that are given as data. */
export const PersonLine = ({ member, unread }: Person) => (
  <>
    <MemberAvatar member={member} className="size-5.5" />
    <Name unread={unread}>{member.name}</Name>
  </>
);

/**
 * `server` and `unread` are picked out of the props so that they reach the line and not the
 * command item.
 */
export const ServerItem = ({ server, unread, ...props }: Row & Server) => (
  <CommandItem {...props}>
    <ServerLine server={server} unread={unread} />
  </CommandItem>
);

export const ServerLine = ({ server, unread }: Server) => (
  <>
    <ServerFace server={server} className="size-5.5" />
    <Name unread={unread}>{server.name}</Name>
  </>
);

/**
 * Here `server` is a plain name, not an object as in `ServerItem`. An undefined `icon` is passed
 * on as it is, so the default in `ChannelLine` still applies.
 */
export const ChannelDestination = ({
  name,
  server,
  icon,
  mark,
  unread,
  ...props
}: Row & Channel) => (
  <CommandItem {...props}>
    <ChannelLine name={name} server={server} icon={icon} mark={mark} unread={unread} />
  </CommandItem>
);

/**
 * The icon's column is as wide as the avatars of the other lines, so names line up across all
 * kinds of rows. The server's name takes at most half of the row and is cut off beyond that.
 */
export const ChannelLine = ({ name, server, icon = Hash, mark, unread }: Channel) => (
  <>
    <span className="grid w-5.5 shrink-0 place-items-center text-muted-foreground">
      <MarkIcon mark={mark} fallback={icon} />
    </span>
    <Name unread={unread}>{name}</Name>
    <span className="ms-auto flex max-w-1/2 shrink-0 ps-3 text-caption text-muted-foreground">
      <span dir="auto" className="truncate">
        {server}
      </span>
    </span>
  </>
);

/**
 * `dir="auto"` takes the direction from the name itself, so an Arabic name reads correctly in an
 * English interface.
 */
const Name = ({ unread, children }: { unread: boolean | undefined; children: string }) => (
  <>
    <span dir="auto" className={`truncate ${unread ? 'font-semibold' : ''}`}>
      {children}
    </span>
    {unread && <UnreadDot />}
  </>
);
