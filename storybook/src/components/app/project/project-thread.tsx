/** How the work of a project's bots shows beside its chats. */
import { Ear, Hash, LoaderCircle, MessagesSquare, X } from 'lucide-react';
import type { ListenedChannel, ProjectBot } from '#backend/records/project.ts';
import { BotPlan } from '#storybook/src/components/app/bot-reply/bot-plan.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverTrigger,
} from '#storybook/src/components/ui/popover.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import { planCount } from '#storybook/src/lib/project-work/plan-count.ts';

/** The plan of the bot that works in a chat, in one line that folds out. */
export function ProjectBotPlan({ bot }: { readonly bot: Pick<ProjectBot, 'steps' | 'status'> }) {
  // A bot without steps gets an empty list here, so a missing plan and an empty one both end at
  // the next check.
  const { steps = [], status } = bot;
  // An empty plan has to stop here: planLine asks whether every step is done, which is true of no
  // steps at all, so the line would claim "All steps done".
  if (!steps.length) return null;
  return (
    <Collapsible className="shrink-0 border-b py-1 ps-text-edge pe-margin">
      <CollapsibleTrigger className="-ms-7.5 flex min-h-7 w-[calc(100%+1.875rem)] min-w-0 items-center gap-2 rounded-sm text-start text-note">
        <FoldArrow className="me-2" />
        <span className="min-w-0 truncate font-medium tabular-nums">Plan · {planCount(steps)}</span>
        <span dir="auto" className="min-w-0 flex-1 truncate text-muted-foreground">
          {planLine(steps, status)}
        </span>
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="pt-1 pb-2">
          <BotPlan steps={steps} working={status === 'working'} />
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
}

/**
 * A status that is absent here reads as "Paused" in planLine. The empty text for working is not
 * the same as leaving it out: `??` keeps it and the filter then drops it, so a bot at work shows
 * its step alone, with no word before it.
 */
const STATES: Partial<Record<ProjectBot['status'], string>> = {
  error: 'Stopped',
  waiting: 'Waiting for you',
  working: '',
};

/**
 * Builds the text beside the step count, which stays in view while the plan is folded. With one
 * step done and "Write tests" active, a status of error gives "Stopped · Write tests", working
 * gives just "Write tests", and a status that STATES lacks gives "Paused · Write tests".
 */
function planLine(steps: NonNullable<ProjectBot['steps']>, status: ProjectBot['status']): string {
  // Comes before any look at the status, so a plan with all its steps done reads the same even if
  // its bot has stopped or is waiting.
  if (steps.every((step) => step.status === 'done')) return 'All steps done';
  // An active step wins even where an earlier one is still open; with none active, the first that
  // is not done stands in. After the check above at least one such step exists, so the search
  // finds something.
  const current =
    steps.find((step) => step.status === 'active') ?? steps.find((step) => step.status !== 'done');
  // The fallback needs `??`, since `||` would also replace the empty text of working and call a
  // busy bot paused. The filter drops empty parts, which keeps a stray separator off the line.
  return [STATES[status] ?? 'Paused', current?.text].filter(Boolean).join(' · ');
}

/**
 * Counts and channels come from the parent, and each pill goes by its own: with no thread at work
 * and no channel listened to, nothing is drawn.
 */
type ProjectChatPillsProps = {
  /** How many threads are at work. */
  readonly working: number;
  readonly onOpenThreads: () => void;
  /**
   * An empty list hides the pill together with its popover. The id serves as the row's key, so it
   * must be unique within the list.
   */
  readonly listening: readonly ListenedChannel[];
  /**
   * Counts as true when left out. With false the channels can still be looked up, but the buttons
   * that stop listening are gone.
   */
  readonly canEdit?: boolean;
  /**
   * Gets the id of the entry, not the name of its channel.
   */
  readonly onStopListening: (id: string) => void;
};

/**
 * Shared by both pills, the plain button and the popover's trigger, so that they keep one shape
 * when either is changed.
 */
const PILL = 'h-6.5 gap-1.5 rounded-full ps-2 pe-2.75 font-normal text-muted-foreground';

/** What goes on in a project, above the composer of its chat. */
export function ProjectChatPills({
  working,
  onOpenThreads,
  listening,
  canEdit = true,
  onStopListening,
}: ProjectChatPillsProps) {
  // Goes into the accessible names only, where a bare number would say too little: 1 gives "1
  // channel" and 3 gives "3 channels". The visible pill shows just the number.
  const channels = listening.length === 1 ? '1 channel' : `${listening.length} channels`;
  // Both conditions compare with 0 rather than use the number itself, because React would print a
  // bare 0 as text.
  return (
    <>
      {working > 0 && (
        <Button
          variant="outline"
          size="sm"
          aria-label={`${working === 1 ? '1 thread is' : `${working} threads are`} working. Open threads`}
          onClick={onOpenThreads}
          className={PILL}
        >
          <LoaderCircle
            aria-hidden="true"
            className="size-3.5 animate-spin text-primary motion-reduce:animate-none"
          />
          Working {working}
        </Button>
      )}
      {listening.length > 0 && (
        <Popover>
          <PopoverTrigger
            aria-label={`Listening to ${channels}`}
            render={<Button variant="outline" size="sm" />}
            className={PILL}
          >
            <Ear aria-hidden="true" className="size-3.5" />
            Listening {listening.length}
          </PopoverTrigger>
          <PopoverContent side="top" align="start" aria-label={`Listening to ${channels}`}>
            <PopoverDescription>
              A person’s new message in one of these gives the coordinator a turn here. Ask the
              coordinator to listen to another channel.
            </PopoverDescription>
            <ul>
              {listening.map(({ id, channel }) => (
                <li key={id} className="flex min-h-8 min-w-0 items-center gap-2">
                  <Hash aria-hidden="true" className="text-muted-foreground" />
                  <span dir="auto" className="min-w-0 flex-1 truncate">
                    {channel}
                  </span>
                  {canEdit && (
                    <Button
                      variant="ghost"
                      size="icon-xs"
                      aria-label={`Stop listening to ${channel}`}
                      title="Stop listening"
                      data-agent-confirm={`Stops the coordinator from listening to ${channel}`}
                      onClick={() => onStopListening(id)}
                    >
                      <X />
                    </Button>
                  )}
                </li>
              ))}
            </ul>
          </PopoverContent>
        </Popover>
      )}
    </>
  );
}

export type SuggestedThread = {
  /**
   * Keys the row and is what goes back through onStart and onDismiss, so two suggestions must not
   * share one.
   */
  readonly id: string;
  readonly title: string;
  /**
   * Without it, or with an empty text, the row has its title alone; a long one is cut after two
   * lines.
   */
  readonly detail?: string | undefined;
};

type SuggestedThreadsProps = {
  readonly items: readonly SuggestedThread[];
  /**
   * Counts as true when left out. With false the suggestions can be read, but Start, Dismiss and
   * the button for all of them are not drawn.
   */
  readonly canStart?: boolean;
  /**
   * Takes a list so that one callback serves both ways to start: a row sends its own id in a list
   * of one, the footer sends the ids of all items in the order shown.
   */
  readonly onStart: (ids: string[]) => Promise<unknown>;
  readonly onDismiss: (id: string) => Promise<unknown>;
};

/** Threads that the coordinator would start. Only people decide: no bot may press these. */
export function SuggestedThreads({
  items,
  canStart = true,
  onStart,
  onDismiss,
}: SuggestedThreadsProps) {
  // One run state serves the whole list: while an action is under way, busy disables the buttons
  // of each row and of the footer, so a second one can't be begun from here. The buttons stay
  // focusable meanwhile, so somebody on the keyboard keeps their place.
  const { busy, error, run } = useRun('Couldn’t do that. Try again.');
  // Has to follow the hook, since React needs the same hooks on each render, also when the last
  // suggestion goes and the list turns empty.
  if (!items.length) return null;

  // The footer has two reasons to show: an error, or at least two items that may be started. A
  // single item has its own Start button, so a button for all would only double it; after a
  // failure the footer still appears for it, with the message alone.
  return (
    <section
      aria-label="Suggested threads"
      data-agent-hidden=""
      className="mt-2.5 flex max-h-104 min-h-0 flex-col rounded-xl bg-card inset-ring inset-ring-border"
    >
      <h3 className="px-3.5 pt-3 pb-1 font-semibold text-note">Start new threads</h3>
      <ul className="min-h-0 overflow-y-auto overscroll-contain px-1.5 pb-1.5">
        {items.map(({ id, title, detail }) => (
          <li
            key={id}
            className="group/row flex items-start gap-2.5 rounded-md px-2 py-1.5 hover:bg-accent-faint"
          >
            <MessagesSquare aria-hidden="true" className="mt-0.5 text-muted-foreground" />
            <div className="min-w-0 flex-1">
              <p dir="auto" className="wrap-anywhere font-medium">
                {title}
              </p>
              {detail && (
                <p
                  dir="auto"
                  className="wrap-anywhere line-clamp-2 text-muted-foreground text-note"
                >
                  {detail}
                </p>
              )}
            </div>
            {canStart && (
              <>
                <Button
                  variant="outline"
                  size="sm"
                  aria-label={`Start ${title}`}
                  disabled={busy}
                  focusableWhenDisabled
                  onClick={() => void run(() => onStart([id]))}
                >
                  Start
                </Button>
                <Button
                  variant="ghost"
                  size="icon-sm"
                  aria-label={`Dismiss ${title}`}
                  title="Dismiss"
                  disabled={busy}
                  focusableWhenDisabled
                  onClick={() => void run(() => onDismiss(id))}
                  className="opacity-0 focus-visible:opacity-100 group-focus-within/row:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100"
                >
                  <X />
                </Button>
              </>
            )}
          </li>
        ))}
      </ul>
      {(error || (canStart && items.length > 1)) && (
        <footer className="flex flex-wrap items-center gap-2 border-t px-3.5 py-2">
          {canStart && items.length > 1 && (
            <Button
              size="sm"
              disabled={busy}
              focusableWhenDisabled
              onClick={() => void run(() => onStart(items.map(({ id }) => id)))}
            >
              Start {items.length} threads
            </Button>
          )}
          {error && (
            <p role="alert" className="wrap-anywhere min-w-0 text-destructive text-note">
              {error}
            </p>
          )}
        </footer>
      )}
    </section>
  );
}
