/** What a message led to: a thread, a ticket. */
import { ChevronRight, MessagesSquare, SquareKanban } from 'lucide-react';
import type { MouseEvent } from 'react';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  HoverCard,
  HoverCardContent,
  HoverCardTrigger,
} from '#storybook/src/components/ui/hover-card.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { useToday } from '#storybook/src/hooks/use-today.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { dayName, time } from '#storybook/src/lib/format-time.ts';
import type { ThreadSummary } from '#storybook/src/lib/look/chat-line.ts';

type ThreadChipProps = {
  thread: ThreadSummary;
  /** It started just now. */
  arrived?: boolean | undefined;
  onOpen: () => void;
};

/**
 * The last activity shows once: beside the latest message where there is one, else in the first
 * line from `last_at`. The `starting:` styles apply only as the chip first appears, so `arrived`
 * makes it slide in then and does nothing visible to a chip that is already there.
 */
export function ThreadChip({ thread, arrived, onOpen }: ThreadChipProps) {
  const { name, unread, archived, last_at, latest } = thread;
  return (
    <button
      type="button"
      onClick={onOpen}
      className={cn(
        'inset-ring inset-ring-edge grid grid-cols-1 w-fit min-w-[min(21rem,100%)] max-w-[min(28rem,100%)] gap-1 rounded-lg bg-card py-2 ps-3 pe-2.5 text-start text-note transition-colors hover:bg-accent active:bg-accent-strong',
        arrived &&
          'motion-safe:starting:-translate-y-1 transition-[opacity,translate] starting:opacity-0 duration-200',
      )}
    >
      <span className="flex min-w-0 items-center gap-2">
        <MessagesSquare className="size-3.75 text-muted-foreground" />
        <b dir="auto" className="truncate font-medium">
          {name}
        </b>
        {unread && <UnreadDot />}
        {archived && <span className="text-caption text-muted-foreground">Archived</span>}
        {!latest && <Moment at={last_at} />}
        <ChevronRight className="ms-auto size-3.75 text-muted-foreground rtl:rotate-180" />
      </span>
      {latest && (
        <span className="flex min-w-0 items-center gap-2">
          <MemberAvatar member={latest.author} className="size-4.5" />
          <b dir="auto" className="max-w-40 shrink-0 truncate font-medium">
            {latest.author.name}
          </b>
          <span dir="auto" className="min-w-0 flex-1 truncate text-muted-foreground">
            {snippet(latest.text)}
          </span>
          <Moment at={latest.at} />
        </span>
      )}
    </button>
  );
}

/** The time of what was today, else the day. */
function Moment({ at }: { at: number }) {
  // Compared with the very word that `dayName` gives: were that changed or translated alone,
  // today's moments would read as a day instead of a time.
  const day = dayName(at, useToday());
  return (
    <span className="shrink-0 text-caption text-muted-foreground tabular-nums">
      {day === 'Today' ? time(at) : day}
    </span>
  );
}

/**
 * All but `onOpen` may be missing, and the chip draws what it has: the title decides its form, the
 * key and the status only fill in words.
 */
type TicketChipProps = {
  ticketKey?: string | undefined;
  title?: string | undefined;
  status?: string | undefined;
  onOpen: () => void;
};

/**
 * Without a title it is a plain button, with one a link whose card shows more on hover. Both call
 * the same `onOpen`.
 */
export function TicketChip({ ticketKey, title, status, onOpen }: TicketChipProps) {
  // Leaves out a missing key along with its space: "Ticket K-7" with the key K-7, "Ticket"
  // without.
  const label = ['Ticket', ticketKey].filter(Boolean).join(' ');
  // An empty title counts as none, since the card would have nothing to say.
  if (!title) {
    return (
      <Button variant="outline" size="xs" onClick={onOpen}>
        {label}
      </Button>
    );
  }
  // The trigger is a link with a hash, which the browser would otherwise follow, changing the
  // address. A click with a modifier key comes through here too, so it opens the ticket in place
  // rather than in a new tab. A middle click is no `click` event, which is why `onAuxClick` stops
  // that one separately, without opening anything.
  const open = (event: MouseEvent) => {
    event.preventDefault();
    onOpen();
  };
  // The card's first line joins what there is of key and status: "K-7 · Open" with both, "Open"
  // with the status alone, and an empty line with neither. A missing key also leaves the link with
  // `#ticket`, so it still has an `href` and stays reachable by keyboard.
  return (
    <HoverCard delay={350} closeDelay={150}>
      <HoverCardTrigger
        href={`#${ticketKey ?? 'ticket'}`}
        onClick={open}
        onAuxClick={(event) => event.preventDefault()}
        className="wrap-anywhere flex w-fit max-w-full items-center gap-1.5 rounded-xs text-caption text-primary underline-offset-3 hover:underline"
      >
        <SquareKanban className="size-3.5" />
        {label}
      </HoverCardTrigger>
      <HoverCardContent side="top" align="start">
        <p className="text-caption text-muted-foreground">
          {[ticketKey, status].filter(Boolean).join(' · ')}
        </p>
        <p dir="auto" className="wrap-anywhere line-clamp-3 font-medium">
          {title}
        </p>
      </HoverCardContent>
    </HoverCard>
  );
}
