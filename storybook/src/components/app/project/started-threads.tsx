/*
 * Draws a list in which a thread's title is a button when it has `onOpen` and plain text
 * otherwise, followed by a mark for its status. A running thread gets the pulsing dots of
 * `Starting`, a failed or stopped one gets a word, and a finished one gets nothing beside its
 * title. No state is held here, so the rows follow from the props alone.
 */
import { cn } from '#storybook/src/lib/cn.ts';

export type StartedThread = {
  title: string;
  /**
   * Independent of `onOpen`: a failed thread that can be opened keeps the link colour on its
   * title, and only the words after it turn red.
   */
  status: 'running' | 'done' | 'error' | 'stopped';
  /** Absent while there is nothing to open yet. */
  onOpen?: (() => void) | undefined;
};

/** The threads that a coordinator started, under its message. */
export const StartedThreads = ({ threads }: { readonly threads: readonly StartedThread[] }) => (
  <ul aria-label="Threads started" className="text-note">
    {threads.map(({ title, status, onOpen }, index) => (
      <li
        // biome-ignore lint/suspicious/noArrayIndexKey: threads only join at the end, and two may read alike
        key={index}
        className="relative flex min-h-6.5 min-w-0 items-center gap-2 ps-5.5 before:absolute before:start-1.25 before:-top-px before:h-3.5 before:w-2.75 before:rounded-es-sm before:border-edge before:border-s-[1.5px] before:border-b-[1.5px]"
      >
        {onOpen ? (
          <button
            type="button"
            dir="auto"
            aria-label={`Open thread ${title} from the chat`}
            onClick={onOpen}
            className="min-w-0 truncate rounded-xs text-start font-medium text-primary underline-offset-3 hover:underline"
          >
            {title}
          </button>
        ) : (
          <span
            dir="auto"
            className={cn('min-w-0 truncate', status === 'error' && 'text-destructive')}
          >
            {title}
          </span>
        )}
        {status === 'running' && <Starting />}
        {status === 'error' && (
          <span className="min-w-0 truncate text-destructive">couldn’t start</span>
        )}
        {status === 'stopped' && <span className="shrink-0 text-muted-foreground">stopped</span>}
      </li>
    ))}
  </ul>
);

/**
 * The dots begin their pulse 0, 200 and 400 ms in, so it travels along the row. Screen readers get
 * the label of the wrapper instead.
 */
const Starting = () => (
  <span role="status" aria-label="Starting" className="flex shrink-0 gap-1">
    {[0, 200, 400].map((delay) => (
      <span
        key={delay}
        aria-hidden="true"
        style={{ animationDelay: `${delay}ms` }}
        className="size-1 animate-pulse rounded-full bg-muted-foreground motion-reduce:animate-none"
      />
    ))}
  </span>
);
