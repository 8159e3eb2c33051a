/*
 * Draws one channel as a sidebar button with its icon, name, lock and head count. What it doesn't
 * use itself goes on to the button, so handlers and other attributes can be set from outside.
 */
import { Lock, type LucideIcon } from 'lucide-react';
import type { ComponentProps } from 'react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { RollingNumber } from '#storybook/src/components/ui/rolling-number.tsx';
import { SidebarMenuButton } from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

/**
 * The button's own name attribute makes way for the channel's name, and children are left out
 * because the row fills the button itself.
 */
type ChannelRowProps = Omit<ComponentProps<typeof SidebarMenuButton>, 'name' | 'children'> & {
  name: string;
  /** That of its kind, unless it has a mark of its own. */
  icon: LucideIcon;
  mark?: Mark | null;
  active: boolean;
  unread: boolean;
  /**
   * Dims the row unless it is the active one. A muted channel can be unread as well: then it has
   * the dot and the heavier name, at half opacity.
   */
  muted: boolean;
  isPrivate?: boolean;
  /** How many people are in it, of how many there may be. */
  limit?: { count: number; max: number };
};

/** A channel in its list. */
export function ChannelRow({
  name,
  icon,
  mark,
  active,
  unread,
  muted,
  isPrivate,
  limit,
  className,
  ...props
}: ChannelRowProps) {
  // The props are spread first, so they can't override isActive. The className from outside comes
  // last in cn, after the state classes. The count has a label of its own, so 3 of 10 is read as
  // "3 of 10 people" instead of "3/10".
  return (
    <SidebarMenuButton
      {...props}
      isActive={active}
      className={cn(
        unread && 'font-medium text-foreground',
        muted && !active && 'text-foreground opacity-50',
        className,
      )}
    >
      {unread && <UnreadDot className="absolute -start-0.75 size-1.5" />}
      <MarkIcon mark={mark} fallback={icon} />
      <span dir="auto" className="min-w-0 flex-1 truncate">
        {name}
      </span>
      {isPrivate && <Lock role="img" aria-label="Private" className="size-3.25" />}
      {limit && (
        <span
          role="img"
          aria-label={`${limit.count} of ${limit.max} people`}
          className="text-caption tabular-nums"
        >
          <RollingNumber value={limit.count} />/{limit.max}
        </span>
      )}
    </SidebarMenuButton>
  );
}
