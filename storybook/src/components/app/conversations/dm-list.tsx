/** A person's private conversations, beside the open one. */
import { CircleUserRound, Plus, Search } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { MemberAvatar } from '#storybook/src/components/app/member-avatar.tsx';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Kbd } from '#storybook/src/components/ui/kbd.tsx';
import { SidebarMenuButton } from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

type DmListProps = {
  /** As people read them. */
  findKeys: string;
  /** Where the friends are: "Home" before the first server. */
  friendsLabel?: string;
  /** Whether that is open. */
  atFriends: boolean;
  onFind: () => void;
  onFriends: () => void;
  onNew: () => void;
  /** The rows, each a `DmRow`; nothing when there is no conversation yet. */
  children: ReactNode;
  /** The person's own bots, likewise. */
  bots?: ReactNode;
};

export const DmList = ({
  findKeys,
  friendsLabel = 'Friends',
  atFriends,
  onFind,
  onFriends,
  onNew,
  children,
  bots,
}: DmListProps) => (
  <div className="flex min-h-0 flex-1 flex-col gap-3.5 overflow-y-auto overscroll-contain px-1 pt-1 pb-5">
    <div className="grid gap-1.5">
      <Button variant="outline" onClick={onFind} className="w-full justify-start px-2">
        <Search className="text-muted-foreground" />
        <span className="truncate">Find or start a chat</span>
        <Kbd className="ms-auto">{findKeys}</Kbd>
      </Button>
      <SidebarMenuButton isActive={atFriends} onClick={onFriends}>
        <CircleUserRound className="size-4" />
        <span>{friendsLabel}</span>
      </SidebarMenuButton>
    </div>
    <Group
      label="Direct messages"
      action={
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label="New chat"
          title="New chat"
          onClick={onNew}
        >
          <Plus className="size-3.5" />
        </Button>
      }
    >
      {children || (
        <p className="px-2 text-muted-foreground text-note">
          Nothing here yet. Bots and people you message show up here.
        </p>
      )}
    </Group>
    {bots && <Group label="Your bots">{bots}</Group>}
  </div>
);

type GroupProps = { label: string; action?: ReactNode; children: ReactNode };

function Group({ label, action, children }: GroupProps) {
  const id = useId();
  return (
    <section aria-labelledby={id}>
      <div className="flex h-6.5 items-center justify-between ps-2 pe-0.75">
        <h3 id={id} className="font-medium text-caption text-muted-foreground">
          {label}
        </h3>
        {action}
      </div>
      {children}
    </section>
  );
}

type DmRowProps = {
  member: MemberLook;
  /** Picked for a group. */
  mark?: Mark | null;
  active: boolean;
  unread: boolean;
  muted: boolean;
  menu?: ReactNode;
  onSelect: () => void;
};

export function DmRow({ member, mark, active, unread, muted, menu, onSelect }: DmRowProps) {
  const isNew = unread && !active;
  return (
    <WithMenu menu={menu}>
      <SidebarMenuButton
        isActive={active}
        onClick={onSelect}
        className={cn(
          'h-9 transition-[background-color,color,translate,opacity] duration-move starting:opacity-0 motion-safe:starting:-translate-x-4',
          isNew && 'font-medium text-foreground',
        )}
      >
        {isNew && <UnreadDot className="absolute -start-0.75 size-1.5" />}
        {mark?.icon ? (
          <span className="grid size-6 shrink-0 place-items-center rounded-full bg-muted">
            <MarkIcon mark={mark} fallback={CircleUserRound} className="size-3.5" />
          </span>
        ) : (
          <MemberAvatar member={member} className={cn('size-6', muted && !active && 'grayscale')} />
        )}
        <span dir="auto" className="min-w-0 flex-1">
          {member.name}
        </span>
      </SidebarMenuButton>
    </WithMenu>
  );
}
