/*
 * Renders the opening block of a channel and that of a thread, both as plain functions of their
 * props without any state. Headings take their direction from their own text, and whatever the
 * caller passes as children stands below them.
 */
import { MessagesSquare } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

type ChannelIntroProps = {
  title: string;
  description: string;
  /** Within a dialog, which has a title itself. */
  small?: boolean;
  /**
   * Gets a wrapper only when there is something to show; the space above it is dropped in the
   * small form.
   */
  children?: ReactNode;
};

/** Stands where a conversation begins. */
export const ChannelIntro = ({ title, description, small, children }: ChannelIntroProps) => (
  <div className="grid grid-cols-1 gap-1 pe-margin pt-8 pb-1 ps-text-edge">
    <h2
      dir="auto"
      className={cn(
        'wrap-anywhere text-balance font-semibold',
        small ? 'text-heading' : 'text-welcome',
      )}
    >
      {title}
    </h2>
    <p
      className={cn(
        'wrap-anywhere text-pretty text-muted-foreground text-read',
        small ? 'max-w-110' : 'max-w-measure',
      )}
    >
      {description}
    </p>
    {children && <div className={cn('max-w-178', !small && 'mt-4')}>{children}</div>}
  </div>
);

type ThreadIntroProps = {
  name: string;
  /**
   * Independent of the note about the deleted message, so both can show: this one stands before
   * the children, the other after them.
   */
  archived?: boolean;
  /** The message that the thread started from was deleted. */
  gone?: boolean;
  /** Shows that message, unless it follows anyway. */
  children?: ReactNode;
};

/**
 * The second column's wrapper is rendered even with nothing in it. Its top margin depends on not
 * being empty, so a thread with neither notes nor children gets no stray gap under its name.
 */
export const ThreadIntro = ({ name, archived, gone, children }: ThreadIntroProps) => (
  <div className="grid grid-cols-[var(--face)_minmax(0,1fr)] items-center gap-x-gap px-margin pt-8 pb-1">
    <span className="grid size-face place-items-center self-start rounded-full bg-muted text-muted-foreground">
      <MessagesSquare className="size-4.75" />
    </span>
    <h2 dir="auto" title={name} className="wrap-anywhere line-clamp-3 font-semibold text-heading">
      {name}
    </h2>
    <div className="col-start-2 grid grid-cols-1 gap-2.5 not-empty:mt-2.5">
      {archived && (
        <p className="text-muted-foreground text-note">
          Archived. Sending a message brings it back.
        </p>
      )}
      {children}
      {gone && (
        <p className="text-muted-foreground text-note">
          The message this thread started from was deleted.
        </p>
      )}
    </div>
  </div>
);
