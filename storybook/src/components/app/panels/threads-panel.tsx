/*
 * Lists a channel's threads, each a row that opens it by id. The list has three states told apart
 * by `threads` alone: undefined draws skeletons, an empty array draws a hint, anything else draws
 * rows. Rows appear in the order they are given, and a heading is slipped in where the archived
 * ones begin, so the sorting is up to the caller.
 */
import { MessagesSquare } from 'lucide-react';
import { motion } from 'motion/react';
import { Fragment } from 'react';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import {
  PanelHeader,
  PanelList,
} from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import type { Mark } from '#storybook/src/lib/marks.ts';
import { rise } from '#storybook/src/lib/rise.ts';

export type ThreadRow = {
  id: string;
  name: string;
  /**
   * Null gets the same icon as the panel's header.
   */
  mark: Mark | null;
  /** How many messages it holds. */
  count: number;
  at: number;
  /**
   * Greys the row's text, and takes part in placing the "Archived" heading.
   */
  archived: boolean;
  unread: boolean;
  /** Who wrote the message that it started from. */
  starter?: string | undefined;
};

type ThreadsPanelProps = {
  /** Archived ones last; absent until they have come. */
  threads: readonly ThreadRow[] | undefined;
  onOpen: (id: string) => void;
};

/**
 * The heading stands before an archived thread whose predecessor isn't archived. With flags no,
 * no, yes, yes it comes once, before index 2; if all are archived, index 0 has no predecessor and
 * gets it. In an unsorted list it would come again at each such change. Heading and row share a
 * keyed fragment, so they move as one.
 */
export const ThreadsPanel = ({ threads, onOpen }: ThreadsPanelProps) => (
  <>
    <PanelHeader icon={MessagesSquare}>Threads</PanelHeader>
    <PanelList>
      {!threads && ['one', 'two', 'three'].map((row) => <Skeleton key={row} className="h-12" />)}
      {threads?.length === 0 && (
        <EmptyPanel
          icon={<MessagesSquare />}
          title="No threads yet"
          description="Hover a message and press the thread button to start one."
        />
      )}
      {threads?.map((thread, index) => (
        <Fragment key={thread.id}>
          {thread.archived && !threads[index - 1]?.archived && (
            <h3 className="px-2.5 pt-2 font-medium text-caption text-muted-foreground">Archived</h3>
          )}
          <Row thread={thread} index={index} onClick={() => onOpen(thread.id)} />
        </Fragment>
      ))}
    </PanelList>
  </>
);

type RowProps = { thread: ThreadRow; index: number; onClick: () => void };

/**
 * The second line is put together from what there is: a count of 1 reads "1 message", 0 reads "0
 * messages", and without a starter that part is left out along with its dot.
 */
function Row({ thread, index, onClick }: RowProps) {
  const { name, mark, count, at, archived, unread, starter } = thread;
  return (
    <motion.button
      {...rise(index, 4)}
      type="button"
      onClick={onClick}
      className="flex shrink-0 gap-2.5 rounded-md px-2.5 py-2 text-start transition-colors hover:bg-accent active:bg-accent-strong"
    >
      <MarkIcon mark={mark} fallback={MessagesSquare} className="mt-0.5 text-muted-foreground" />
      <span
        className={`grid min-w-0 flex-1 grid-cols-1 ${archived ? 'text-muted-foreground' : ''}`}
      >
        <span className="flex items-center gap-2">
          <span dir="auto" className="truncate font-medium">
            {name}
          </span>
          {unread && <UnreadDot />}
        </span>
        <span className="truncate text-caption text-muted-foreground">
          {count === 1 ? '1 message' : `${count} messages`} · <Ago at={at} />
          {starter && ` · started from ${starter}'s message`}
        </span>
      </span>
    </motion.button>
  );
}
