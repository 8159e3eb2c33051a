/*
 * Draws the card of an app by its state. PreviewCard looks the state up in WHY: one with a reason
 * gives a small card with that text, and the others go on to RunningApp. That one shows the page
 * and its links when the app is live, and a spinner and a skeleton until then. Neither keeps state
 * of its own, so the change from starting to live comes with the props.
 */
import { AppWindow } from 'lucide-react';
import type { ReactNode } from 'react';
import { AppFrame } from '#storybook/src/components/app/bot-computer/app-frame.tsx';
import { Button, buttonVariants } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { urlTransform } from '#storybook/src/lib/message-text/addresses.ts';

type PreviewCardProps = {
  title: string;
  /**
   * Printed as given while the app is live, but framed and linked only as urlTransform returns it.
   */
  url: string;
  /** Anything else means that it is starting. */
  state: 'live' | 'stopped' | 'gone' | 'barred' | (string & {});
  /** Shows the page itself. */
  iframe?: boolean;
  /**
   * Without it, or with iframe set to false, there is no button to open the app beside the chat.
   */
  onOpenBeside?: () => void;
  /**
   * Asked for only when the app is stopped; without it that card has its text but no button.
   */
  onWake?: () => void;
  /** In place of the page. */
  children?: ReactNode;
};

/**
 * Shared by both forms, so the card keeps its width when the state changes.
 */
const CARD = 'w-115 max-w-full rounded-xl text-note';

/** Why it doesn't show. */
const WHY: Partial<Record<string, string>> = {
  gone: 'No longer available',
  barred: "You can't preview apps in this server",
  stopped: 'Sandbox stopped',
};

/** An app that a bot runs. */
export function PreviewCard(props: PreviewCardProps) {
  const { title, state, onWake } = props;
  // 'live' has no entry, and neither has a word such as 'starting', so both lead to RunningApp.
  const why = WHY[state];
  if (!why) return <RunningApp {...props} />;
  // Of the three states with a reason, only the stopped one can be woken. The other two get the
  // dashed border and no button.
  const gone = state !== 'stopped';
  return (
    <div
      className={cn(
        CARD,
        'flex flex-wrap items-center gap-2.5 border px-3 py-2.5',
        gone ? 'border-dashed text-muted-foreground' : 'bg-card',
      )}
    >
      {gone ? <AppWindow /> : <span className="size-2 rounded-full bg-muted-foreground" />}
      <span className="grid grid-cols-1 min-w-0 flex-1">
        <b dir="auto" title={title} className="truncate font-medium">
          {title}
        </b>
        <span className="text-caption text-muted-foreground">{why}</span>
      </span>
      {!gone && onWake && (
        <Button variant="outline" size="sm" onClick={onWake}>
          Wake
        </Button>
      )}
    </div>
  );
}

/**
 * Keeps one layout while starting and live: the row of links is invisible and inert at first but
 * already takes its place, so it doesn't push the card open later. Children win over the frame,
 * which is drawn only if they are null or undefined.
 */
function RunningApp({
  title,
  url,
  state,
  iframe = true,
  onOpenBeside,
  children,
}: PreviewCardProps) {
  const live = state === 'live';
  // When this is empty, both the frame and the “Open” link are left out, and the rest of the card
  // still shows.
  const address = urlTransform(url);
  return (
    <div className={cn(CARD, 'grid grid-cols-1 gap-2 overflow-hidden border bg-card p-2.5')}>
      <div className="flex items-center gap-2 px-0.5">
        {live ? (
          <span className="size-2 shrink-0 rounded-full bg-online" />
        ) : (
          <QuietSpinner className="size-3.5" />
        )}
        <b dir="auto" title={title} className="max-w-3/5 truncate font-medium">
          {title}
        </b>
        <span className="min-w-0 flex-1 truncate font-mono text-caption text-muted-foreground">
          {live && url}
        </span>
        <span className="truncate text-caption text-muted-foreground">
          {live ? 'Live' : 'Starting the app'}
        </span>
      </div>
      <div className="relative aspect-[16/10] min-h-56 overflow-hidden rounded-md border">
        {live ? (
          <div className="size-full transition-opacity duration-200 starting:opacity-0">
            {children ??
              (iframe && address && (
                // Laid out as on a screen of twice the size.
                <AppFrame
                  url={address}
                  title={title}
                  className="size-[200%] origin-top-left scale-50"
                />
              ))}
          </div>
        ) : (
          <Skeleton className="size-full" />
        )}
      </div>
      <div inert={!live} className={cn('flex justify-end gap-2', !live && 'invisible')}>
        {iframe && onOpenBeside && (
          <Button variant="ghost" size="sm" onClick={onOpenBeside}>
            Open beside chat
          </Button>
        )}
        {address && (
          <a
            href={address}
            target="_blank"
            rel="noreferrer"
            className={buttonVariants({ variant: 'outline', size: 'sm' })}
          >
            Open
          </a>
        )}
      </div>
    </div>
  );
}
