/** One's conversations, beside whatever is open. */
import { Plus, Search, Users } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import type { ComponentProps, ReactNode } from 'react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Kbd } from '#storybook/src/components/ui/kbd.tsx';
import {
  SidebarContent,
  SidebarGroup,
  SidebarGroupAction,
  SidebarGroupLabel,
  SidebarMenu,
  SidebarMenuButton,
  SidebarMenuSkeleton,
} from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';
import { glide } from '#storybook/src/lib/motion.ts';

/**
 * Generic in the conversation, since the list itself reads only the `id`, as the key of each row.
 * Everything else about one is up to `row`.
 */
type DmListProps<Dm> = {
  /** Absent until they have come. */
  dms: readonly Dm[] | undefined;
  /** A `DmRow`, in what else belongs to it. */
  row: (dm: Dm) => ReactNode;
  /** As people read them. */
  findKeys: string;
  /** What the way to one's friends is called. */
  friendsLabel?: string;
  /** No conversation is open. */
  atFriends: boolean;
  onFriends: () => void;
  /**
   * Without it the search button, and the keys shown in it, are left out.
   */
  onFind: (() => void) | undefined;
  /**
   * Without it the heading has no plus button.
   */
  onNew: (() => void) | undefined;
  /** Further groups below. */
  children?: ReactNode;
};

/**
 * `dms` has three cases: undefined draws three placeholders, an empty list a hint, and anything
 * else one row each. Rows that are there when the list mounts stand still, because of
 * `initial={false}`; those that come later slide in from 16 pixels to the left, which includes the
 * first ones if they arrive after the placeholders. The `id` must be unique and stay the same, or
 * a row would count as new and slide in again.
 */
export const DmList = <Dm extends { id: string }>({
  dms,
  row,
  findKeys,
  friendsLabel = 'Friends',
  atFriends,
  onFriends,
  onFind,
  onNew,
  children,
}: DmListProps<Dm>) => (
  <SidebarContent data-conversations="">
    <SidebarGroup className="gap-1.5">
      {onFind && (
        <Button
          variant="outline"
          onClick={onFind}
          className="mx-1 justify-start px-2.5 font-normal"
        >
          <Search className="text-muted-foreground" />
          <span className="flex-1 truncate text-start text-muted-foreground">
            Find or start a chat
          </span>
          <Kbd>{findKeys}</Kbd>
        </Button>
      )}
      <SidebarMenuButton isActive={atFriends} onClick={onFriends}>
        <Users className="mx-0.5 size-4" />
        <span>{friendsLabel}</span>
      </SidebarMenuButton>
    </SidebarGroup>
    <SidebarGroup>
      <SidebarGroupLabel>Direct messages</SidebarGroupLabel>
      {onNew && (
        <SidebarGroupAction label="New chat" onClick={onNew}>
          <Plus className="size-3.5" />
        </SidebarGroupAction>
      )}
      {!dms && ['one', 'two', 'three'].map((each) => <SidebarMenuSkeleton key={each} showIcon />)}
      {dms?.length === 0 && (
        <p className="px-2 py-1 text-caption text-muted-foreground">
          Nothing here yet. Bots and people you message show up here.
        </p>
      )}
      <SidebarMenu>
        <AnimatePresence initial={false}>
          {dms?.map((dm) => (
            <motion.li
              key={dm.id}
              initial={{ x: -16, opacity: 0 }}
              animate={{ x: 0, opacity: 1 }}
              transition={glide}
              className="min-w-0"
            >
              {row(dm)}
            </motion.li>
          ))}
        </AnimatePresence>
      </SidebarMenu>
    </SidebarGroup>
    {children}
  </SidebarContent>
);

/**
 * `children` and `isActive` are left out because the row sets both itself. All other props go on
 * to the button, so a caller can add handlers to it.
 */
type DmRowProps = Omit<ComponentProps<typeof SidebarMenuButton>, 'children' | 'isActive'> & {
  /**
   * Its name is shown in any case, its avatar only where `mark` has no icon.
   */
  member: MemberLook;
  /** What a group's people have picked for it. */
  mark?: Mark | null;
  /**
   * Also keeps the avatar of a muted conversation in colour while it is open.
   */
  active: boolean;
  /**
   * Adds the dot and stronger text, whether or not the conversation is muted.
   */
  unread: boolean;
  /**
   * Only turns the avatar grey; the icon of a `mark` looks the same either way.
   */
  muted: boolean;
};

/**
 * The caller's `className` comes last in `cn`, after the classes that depend on state. The name
 * has `dir="auto"`, so one in Arabic or Hebrew runs its own way whatever the language of the app.
 */
export function DmRow({ member, mark, active, unread, muted, className, ...props }: DmRowProps) {
  return (
    <SidebarMenuButton
      {...props}
      isActive={active}
      className={cn('gap-2.25', unread && 'font-medium text-foreground', className)}
    >
      {unread && <UnreadDot className="absolute -start-0.75 size-1.5" />}
      {mark?.icon ? (
        <span className="grid size-5.5 shrink-0 place-items-center rounded-full bg-muted">
          <MarkIcon mark={mark} fallback={Users} className="size-3.5" />
        </span>
      ) : (
        <MemberAvatar member={member} className={cn('size-5.5', muted && !active && 'grayscale')} />
      )}
      <span dir="auto" className="flex-1 truncate">
        {member.name}
      </span>
    </SidebarMenuButton>
  );
}
