/*
 * Picks the right picture for a member, whether a person, a bot or one of a bot's workers, and
 * holds the labels and colours of presence that other views share. MemberAvatar tries an icon
 * first, then a bot's face, and treats what is left as a person, with an image or initials and a
 * badge while online.
 */
import { FolderKanban, type LucideIcon, MessagesSquare } from 'lucide-react';
import type { CSSProperties } from 'react';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import {
  Avatar,
  AvatarBadge,
  AvatarFallback,
  AvatarImage,
} from '#storybook/src/components/ui/avatar.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { BotWorker, MemberLook } from '#storybook/src/lib/look/member-look.ts';

export const STATUS_LABEL = {
  online: 'Online',
  idle: 'Idle',
  dnd: 'Do Not Disturb',
  invisible: 'Invisible',
  offline: 'Offline',
} as const;

type MemberStatus = keyof typeof STATUS_LABEL;

/**
 * Partial on purpose: a status without a colour, such as invisible, gets a hollow ring in the
 * badge instead.
 */
export const STATUS_COLOR: Partial<Record<MemberStatus, string>> = {
  online: 'bg-online',
  idle: 'bg-idle',
  dnd: 'bg-destructive',
};

const WORKER_ICONS: Record<BotWorker, LucideIcon> = {
  coordinator: FolderKanban,
  thread: MessagesSquare,
};

type MemberAvatarProps = {
  readonly member: MemberLook;
  /** Turns a bot's face. */
  readonly live?: boolean | undefined;
  readonly className?: string | undefined;
};

/**
 * The order of the cases matters: a worker that is also a bot shows its icon, not a face. Neither
 * icons nor bot faces carry a presence badge, and `live` has an effect on bot faces alone.
 */
export function MemberAvatar({ member, live, className }: MemberAvatarProps) {
  const { name, initials, tint, image, status = 'online', worker, bot, seed, mood } = member;
  const WorkerIcon = worker && WORKER_ICONS[worker];
  // An icon given by the member itself goes before the one for its kind of worker.
  const icon = member.icon ?? (WorkerIcon && <WorkerIcon />);
  if (icon) {
    return (
      <Avatar className={className}>
        <AvatarFallback className="[&_svg]:size-[50cqw]">{icon}</AvatarFallback>
      </Avatar>
    );
  }
  // Without a seed the name makes the face, so two such bots of one name look alike.
  if (bot) return <BotAvatar seed={seed ?? name} mood={mood} live={live} className={className} />;
  return (
    <Avatar className={className}>
      {image && <AvatarImage src={image} />}
      <AvatarFallback
        className={cn(tint && 'text-foreground')}
        style={tint ? tinted(tint) : undefined}
      >
        {initials}
      </AvatarFallback>
      {member.online && <StatusBadge status={status} />}
    </Avatar>
  );
}

/** A person's own colour, over a quiet ground: it is translucent. */
export const tinted = (tint: string): CSSProperties => ({
  background: `linear-gradient(${tint} 0 0), var(--muted)`,
});

/**
 * Drawn only for members online. The label carries the status for those who can't see the colour.
 */
function StatusBadge({ status }: { status: MemberStatus }) {
  const color = STATUS_COLOR[status];
  return (
    <AvatarBadge
      role="img"
      aria-label={STATUS_LABEL[status]}
      className={cn('transition-colors', color ?? 'inset-ring-2 inset-ring-muted-foreground')}
    >
      {status === 'dnd' && <span className="h-1/5 w-3/5 rounded-full bg-ground" />}
    </AvatarBadge>
  );
}
