import { FileText, Hash, MessageCircle, MessagesSquare } from 'lucide-react';
import { motion } from 'motion/react';
import type { ReactNode } from 'react';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { useToday } from '#storybook/src/hooks/use-today.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { cardTime } from '#storybook/src/lib/format-time.ts';
import { highlight } from '#storybook/src/lib/highlight.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { rise } from '#storybook/src/lib/rise.ts';

export type MessageCardContent = {
  author: MemberLook;
  at: number;
  text: string;
  /** Their names. */
  files?: readonly string[];
  /** Where it stands, in words. */
  channel?: string;
  /** That is a conversation. */
  dm?: boolean;
  /** The name of the thread it is in. */
  thread?: string;
};

type MessageCardProps = MessageCardContent & {
  /** Those to mark in the text. */
  words?: readonly string[];
  /** Its place in a list, whose cards come in one after the other. */
  index?: number;
  onClick: () => void;
  /** Controls that lie over its corner while it is pointed at. */
  actions?: ReactNode;
};

const NONE: readonly string[] = [];

/** A message outside its conversation. A press leads to it. */
export function MessageCard({
  author,
  at,
  text,
  files = NONE,
  channel,
  dm,
  thread,
  words = NONE,
  index = 0,
  onClick,
  actions,
}: MessageCardProps) {
  const today = useToday();
  const Place = dm ? MessageCircle : Hash;
  // Under a line of its own, the face begins a new one; without it, all words share their author's edge.
  const edge = !channel && !thread && '-mt-1.25 ps-8';
  return (
    // It may come from anywhere, also from where no bot may read.
    <motion.div {...rise(index, 6)} data-agent-hidden="" className="group/card relative">
      <button
        type="button"
        onClick={onClick}
        className="inset-ring inset-ring-edge flex w-full flex-col items-start gap-1.25 rounded-md px-3 pt-2.5 pb-2.75 text-start text-note transition-colors hover:bg-accent active:bg-accent-strong"
      >
        {(channel || thread) && (
          <span className="flex max-w-full items-center gap-3 text-caption text-muted-foreground">
            {channel && <Origin icon={Place}>{channel}</Origin>}
            {thread && <Origin icon={MessagesSquare}>{thread}</Origin>}
          </span>
        )}
        <span className="flex max-w-full items-center gap-2">
          <MemberAvatar member={author} className="size-6" />
          <span dir="auto" className="truncate font-medium">
            {author.name}
          </span>
          <time
            dateTime={new Date(at).toISOString()}
            className="shrink-0 text-caption text-muted-foreground tabular-nums"
          >
            {cardTime(at, today)}
          </time>
        </span>
        {text && (
          <span className={cn('max-w-full', edge)}>
            <span dir="auto" className="wrap-anywhere line-clamp-4 w-fit whitespace-pre-line">
              {highlight(snippet(text, { lines: true }), words)}
            </span>
          </span>
        )}
        {files.length > 0 && (
          <span className={cn('flex max-w-full items-center gap-1.5 text-muted-foreground', edge)}>
            <FileText className="size-3.5" />
            <span className="truncate">{files.join(', ')}</span>
          </span>
        )}
      </button>
      {actions && <div className="absolute end-1.5 top-1.5">{actions}</div>}
    </motion.div>
  );
}

const Origin = ({ icon: Icon, children }: { icon: typeof Hash; children: string }) => (
  <span className="flex min-w-0 items-center gap-1.25">
    <Icon className="size-3" />
    <span dir="auto" className="truncate">
      {children}
    </span>
  </span>
);
