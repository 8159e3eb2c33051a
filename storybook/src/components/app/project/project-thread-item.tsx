/*
 * Draws a thread as a row with its mark, title, last line, file count and time, and hangs its
 * question and pull requests below as chips. What can be pressed depends on the callbacks given:
 * without them, the row and the pull request chips become plain elements. The row is a named CSS
 * group, so the time, the unread dot and the menu button react together to hover, focus and an
 * open menu. The only state is in the menu, which puts off making its items.
 */
import {
  CircleCheck,
  CircleHelp,
  Files,
  GitMerge,
  GitPullRequest,
  LoaderCircle,
  type LucideIcon,
  MoreHorizontal,
  Pause,
  TriangleAlert,
} from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import { projectChip } from '#storybook/src/components/app/project/looks.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { PullChip, ThreadSummary } from '#storybook/src/lib/project-work/threads.ts';

/**
 * Holds the states with a mark of their own. Others, such as 'Idle' and 'Resolved', have no entry
 * and get the muted check from ProjectThreadMark.
 */
const MARKS: Partial<Record<ThreadSummary['state'], [LucideIcon, string]>> = {
  Working: [LoaderCircle, 'animate-spin text-primary motion-reduce:animate-none'],
  'Waiting for you': [CircleHelp, 'text-warning'],
  Landing: [GitMerge, 'text-primary'],
  Paused: [Pause, 'text-muted-foreground'],
  'Ready for review': [CircleCheck, 'text-success'],
};

type ThreadProps = { readonly thread: ThreadSummary };

export function ProjectThreadMark({ thread: { state, status } }: ThreadProps) {
  // The status is looked at before the state, so a thread that is 'Working' but 'Needs attention'
  // shows the red triangle and not the spinner.
  const [Icon, look] =
    status === 'Needs attention'
      ? ([TriangleAlert, 'text-destructive'] as const)
      : (MARKS[state] ?? [CircleCheck, 'text-muted-foreground']);
  // Hidden from screen readers, so the mark alone doesn't tell them the state.
  return <Icon aria-hidden="true" className={cn('size-4 shrink-0', look)} />;
}

/**
 * One entry of the row's menu. The label is also the React key of its item, so labels must differ
 * within a thread.
 */
export type ThreadAction = {
  readonly label: string;
  /** What others get of it, which no bot may do unasked. */
  readonly confirm?: string;
  readonly onSelect: () => void;
};

type ProjectThreadItemProps = ThreadProps & {
  /**
   * Decides the shape of the row: with it the whole row is a button and link is not drawn, without
   * it the row is a plain block and link may stand at its end.
   */
  readonly onOpen?: (() => void) | undefined;
  /**
   * Gets the id of the pull request, not of the thread. Without it the chips are shown but can't
   * be pressed.
   */
  readonly onOpenPull?: ((recordId: string) => void) | undefined;
  readonly actions?: readonly ThreadAction[] | undefined;
  /** Stands at its end where the row itself opens nothing. */
  readonly link?: ReactNode;
  /** A further button at its end. */
  readonly button?: ReactNode;
  /** What its bot asks about a ticket, and how to get there. */
  readonly question?: { label: string; onOpen: () => void } | undefined;
};

/**
 * Shared by the button and the plain block, so a row has the same size and spacing whether or not
 * it opens something.
 */
const ROW = 'flex min-h-12 min-w-0 flex-1 items-center gap-3 px-2.5 py-1.5 text-start';

/** One thread of a project, with the pull requests of its bots below. */
export function ProjectThreadItem({
  thread,
  onOpen,
  onOpenPull,
  actions = [],
  link,
  button,
  question,
}: ProjectThreadItemProps) {
  // An empty list of pulls is fine, but it must be a list, since its length decides with question
  // whether anything hangs below the row.
  const { title, pulls } = thread;
  return (
    <li data-thread={thread.id}>
      <div className="group/row relative flex items-center rounded-md transition-colors focus-within:bg-accent hover:bg-accent has-data-open:bg-accent">
        {onOpen ? (
          <button
            type="button"
            aria-label={`Open thread ${title}`}
            onClick={onOpen}
            className={cn(ROW, 'rounded-md focus-visible:-outline-offset-2')}
          >
            <Body thread={thread} hasMenu={actions.length > 0} />
          </button>
        ) : (
          <div className={ROW}>
            <Body thread={thread} hasMenu={actions.length > 0} />
          </div>
        )}
        {!onOpen && link && <span className="pe-2.5">{link}</span>}
        {button}
        {actions.length > 0 && <More title={title} actions={actions} />}
      </div>
      {(pulls.length > 0 || question) && (
        <ul className={HUNG}>
          {question && (
            <li className="flex min-w-0">
              <button type="button" onClick={question.onOpen} className={cn(CHIP, 'max-w-full')}>
                <CircleHelp aria-hidden="true" className="text-warning" />
                <span dir="auto" className="truncate">
                  {question.label}
                </span>
              </button>
            </li>
          )}
          <Pulls pulls={pulls} onOpen={onOpenPull} />
        </ul>
      )}
    </li>
  );
}

/**
 * The inside of a row, the same for both of its shapes. It may end up inside a button, so it must
 * not contain controls of its own; the menu and further buttons are placed beside it. hasMenu
 * makes the time and the dot give way to the menu button, which is positioned over the end of the
 * row.
 */
function Body({ thread, hasMenu }: ThreadProps & { hasMenu: boolean }) {
  // Each part has its own test for absence: last is skipped when empty, files when 0, and at only
  // when null, so a time of 0 would still be drawn. One file reads '1 file', three read '3 files'.
  const { title, state, last, files, at, unread } = thread;
  // Threads at rest get a muted title, the others a stronger one, so those in progress stand out
  // in a long list.
  const rests = state === 'Idle' || state === 'Resolved';
  return (
    <>
      <ProjectThreadMark thread={thread} />
      <span className="min-w-0 flex-1">
        <span
          dir="auto"
          className={cn(
            'block truncate leading-4.75',
            rests ? 'text-muted-foreground' : 'font-medium',
          )}
        >
          {title}
        </span>
        {last && (
          <span dir="auto" className="block truncate text-muted-foreground text-note leading-4.25">
            {last}
          </span>
        )}
      </span>
      {files > 0 && (
        <span className={projectChip}>
          <Files aria-hidden="true" />
          {files === 1 ? '1 file' : `${files} files`}
        </span>
      )}
      {at !== null && (
        <time
          dateTime={new Date(at).toISOString()}
          className={cn(
            'shrink-0 text-caption text-muted-foreground tabular-nums',
            hasMenu &&
              'group-has-data-open/row:invisible pointer-coarse:me-7 not-pointer-coarse:group-focus-within/row:invisible not-pointer-coarse:group-hover/row:invisible',
          )}
        >
          <Ago at={at} />
        </time>
      )}
      {unread && (
        <UnreadDot
          label="New activity"
          // The menu's button stands over the row's end.
          className={cn(
            'size-1.5',
            hasMenu &&
              '[--aside:-1.75rem] rtl:[--aside:1.75rem] group-focus-within/row:translate-x-(--aside) group-hover/row:translate-x-(--aside) group-has-data-open/row:translate-x-(--aside) pointer-coarse:translate-x-(--aside)',
          )}
        />
      )}
    </>
  );
}

/** Its items are made when it opens, and itself only for a row that somebody is at. */
function More({ title, actions }: { title: string; actions: readonly ThreadAction[] }) {
  // Turns true when the pointer or focus first reaches the button and is not set back, so the
  // items stay available afterwards. Both events are needed: keyboard users arrive by focus alone.
  // In a long list, rows that nobody touches make no menu items.
  const [wanted, setWanted] = useState(false);
  // Includes the title because each row has such a button, and they would otherwise all sound
  // alike to a screen reader.
  const label = `More for ${title}`;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        render={<Button variant="ghost" size="icon-sm" label={label} />}
        onPointerEnter={() => setWanted(true)}
        onFocus={() => setWanted(true)}
        className="absolute end-1 opacity-0 group-focus-within/row:opacity-100 group-hover/row:opacity-100 data-open:opacity-100 pointer-coarse:opacity-100"
      >
        <MoreHorizontal />
      </DropdownMenuTrigger>
      {wanted && (
        <DropdownMenuContent align="end">
          {actions.map(({ label: name, confirm, onSelect }) => (
            <DropdownMenuItem key={name} data-agent-confirm={confirm} onSelect={onSelect}>
              {name}
            </DropdownMenuItem>
          ))}
        </DropdownMenuContent>
      )}
    </DropdownMenu>
  );
}

/**
 * Only these two statuses have their own colour. Any other, an open one included, falls back to
 * the success colour in Pulls.
 */
const PULL_TONES: Readonly<Record<string, string>> = {
  merged: 'text-primary',
  closed: 'text-muted-foreground',
};

/**
 * onOpen has to be passed even when it is undefined, so a caller can't forget it by accident.
 */
type PullsProps = {
  pulls: readonly PullChip[];
  onOpen: ((recordId: string) => void) | undefined;
};

/**
 * Adds an edge and a hover colour to the plain chip. It is used for chips that can be pressed; the
 * static ones take projectChip alone, so they don't look clickable.
 */
const CHIP = `${projectChip} inset-ring-edge transition-colors hover:bg-accent`;

/** Hangs below the row, on a hook. */
const HUNG =
  'relative -mt-0.5 flex flex-wrap gap-1.25 ps-9.5 pe-2.5 pb-2 before:absolute before:start-4.25 before:-top-2 before:h-4.5 before:w-3.5 before:rounded-es-row before:border-edge before:border-s-[1.5px] before:border-b-[1.5px]';

/**
 * Returns list items without a list around them, so it has to be rendered inside a ul.
 * ProjectThreadItem does this, with the question, if there is one, ahead of them in the same list.
 */
const Pulls = ({ pulls, onOpen }: PullsProps) =>
  pulls.map(({ id, label, status }) => {
    // Made once for both shapes, so a chip looks the same inside whether it is a button or a plain
    // span.
    const content = (
      <>
        <GitPullRequest aria-hidden="true" className={PULL_TONES[status] ?? 'text-success'} />
        <span className="truncate">{label}</span>
      </>
    );
    return (
      <li key={id} className="flex min-w-0">
        {onOpen ? (
          <button
            type="button"
            aria-label={`Open pull request ${label}`}
            onClick={() => onOpen(id)}
            className={CHIP}
          >
            {content}
          </button>
        ) : (
          <span className={projectChip}>{content}</span>
        )}
      </li>
    );
  });
