/** The frame of every message: a face in the margin, and all else on the one edge where text starts. */
import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { AiBadge } from '#storybook/src/components/app/people/ai-badge.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

const GRID = 'grid grid-cols-[var(--face)_minmax(0,1fr)] gap-x-gap';

type ChatMessageProps = {
  author: MemberLook;
  /** In words; none where that says nothing. */
  time?: string | undefined;
  /** Follows the time. */
  meta?: ReactNode;
  /** Shows who the author is, beside the element that was pressed. */
  onProfile?: ((anchor: Element) => void) | undefined;
  children?: ReactNode;
};

export function ChatMessage({ author, time, meta, onProfile, children }: ChatMessageProps) {
  const press = onProfile && {
    type: 'button' as const,
    'aria-haspopup': 'dialog' as const,
    onClick: ({ currentTarget }: MouseEvent) => onProfile(currentTarget),
  };
  const avatar = <MemberAvatar member={author} className="size-face" />;
  // However long it is, the time stays beside it.
  const name =
    'min-w-0 max-w-[calc(100%-4.5rem)] truncate font-semibold text-read tracking-[-0.006em]';
  return (
    <div className={GRID}>
      <div className="mt-0.5 h-face">
        {press ? (
          <div className="relative rounded-full transition-[filter] hover:brightness-95">
            <span aria-hidden="true" className="contents">
              {avatar}
            </span>
            <button
              {...press}
              aria-label={`${author.name}'s profile`}
              className="absolute inset-0 rounded-full"
            />
          </div>
        ) : (
          avatar
        )}
      </div>
      <div className="min-w-0">
        <div className="flex min-h-5.5 flex-wrap items-center gap-x-1.75">
          {press ? (
            // The picture says the same to the keyboard.
            <button
              {...press}
              tabIndex={-1}
              dir="auto"
              className={cn(name, 'select-text underline-offset-3 hover:underline')}
            >
              {author.name}
            </button>
          ) : (
            <span dir="auto" className={name}>
              {author.name}
            </span>
          )}
          {author.bot && <AiBadge />}
          {time && (
            <span className="whitespace-nowrap text-caption text-muted-foreground tabular-nums">
              {time}
            </span>
          )}
          {meta}
        </div>
        {children}
      </div>
    </div>
  );
}

/** Stands under the header of the author's message before it. */
export const ChatMessageContinued = ({
  time,
  children,
}: {
  time: string;
  children?: ReactNode;
}) => (
  <div className={GRID}>
    <span className="-ms-2 whitespace-nowrap text-end text-muted-foreground text-tiny tabular-nums leading-5.5 opacity-0 transition-opacity duration-150 group-hover/message:opacity-100">
      {time}
    </span>
    <div className="min-w-0">{children}</div>
  </div>
);

export const ChatMessageMeta = ({ children }: { children?: ReactNode }) => (
  <span className="truncate text-caption text-muted-foreground">{children}</span>
);

type ChatMessageRowProps = ComponentProps<'div'> & {
  /** It has been on its way for long. */
  sending?: boolean;
  /** It came just now. */
  arrived?: boolean;
  /** Somebody has jumped to it. */
  flash?: boolean;
  /** It is about the person who reads it. */
  mentioned?: boolean;
  /** It is being answered. */
  replying?: boolean;
};

const BAR = 'shadow-[inset_2px_0_0] rtl:shadow-[inset_-2px_0_0]';

export const ChatMessageRow = ({
  sending,
  arrived,
  flash,
  mentioned,
  replying,
  className,
  ...props
}: ChatMessageRowProps) => (
  <div
    data-slot="chat-message-row"
    {...props}
    className={cn(
      'group/message relative px-margin py-0.75 transition-[background-color,opacity] duration-700 hover:bg-accent-faint hover:duration-quick has-[[role=toolbar]_[aria-expanded=true]]:bg-accent-faint',
      mentioned && `bg-about-you pt-1.75 pb-2 shadow-about-you-line hover:bg-about-you ${BAR}`,
      replying && `bg-primary-soft shadow-primary hover:bg-primary-soft ${BAR}`,
      flash && 'bg-primary-soft duration-150 hover:bg-primary-soft',
      sending && 'opacity-60',
      arrived &&
        'motion-safe:starting:translate-y-1.5 transition-[background-color,opacity,translate] starting:opacity-0 duration-200',
      className,
    )}
  />
);

const SKELETON_LINES = [
  { name: 'w-24', text: ['w-3/5'] },
  { name: 'w-16', text: ['w-2/5', 'w-1/2'] },
  { name: 'w-20', text: ['w-4/5'] },
  { name: 'w-28', text: ['w-1/3'] },
  { name: 'w-16', text: ['w-2/3', 'w-1/4'] },
];

const BONE = 'h-3.5 rounded-sm bg-accent-strong';

/** Shows where messages will be, unless they are there in a moment. */
export const ChatMessageSkeleton = ({ rows = SKELETON_LINES.length }: { rows?: number }) => (
  <div
    role="status"
    aria-label="Loading messages"
    className="grid grid-cols-1 gap-5 px-margin py-3 transition-opacity delay-150 duration-200 starting:opacity-0"
  >
    {SKELETON_LINES.slice(0, rows).map(({ name, text }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
      <div key={index} className={GRID}>
        <div className="size-face rounded-full bg-accent-strong" />
        <div className="grid grid-cols-1 content-start gap-2 pt-1">
          <div className={cn(BONE, name)} />
          {text.map((width) => (
            <div key={width} className={cn(BONE, width)} />
          ))}
        </div>
      </div>
    ))}
  </div>
);
