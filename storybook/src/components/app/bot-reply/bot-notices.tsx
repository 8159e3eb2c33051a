/** What there is to say of a whole reply: limits, failures, and the way back. */
import { CircleAlert, Square, Undo2 } from 'lucide-react';
import { BotStatusLine } from '#storybook/src/components/app/bot-reply/status-lines.tsx';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

/**
 * A line's overPlan may be missing, and its parts are optional here, so it can be spread in as it
 * is.
 */
type PlanNoticeProps = Partial<NonNullable<ChatLine['overPlan']>> & { onOpenPlan: () => void };

/**
 * Credits go first: with low or credits set, nothing is said of ai and sandbox, and low wins over
 * credits.
 */
export function PlanNotice({ ai, sandbox, credits, low, server, onOpenPlan }: PlanNoticeProps) {
  // A button that looks like a link, so that it can stand inside a sentence; both notices use it
  // to call onOpenPlan.
  const link = (label: string) => (
    <Button variant="link" className="h-auto rounded-xs px-0 text-note" onClick={onOpenPlan}>
      {label}
    </Button>
  );
  if (low || credits) {
    return (
      <BotStatusLine>
        {low ? 'Your credits are running low.' : "You've used up your credits."}{' '}
        {link('Open Plan & usage')}
      </BotStatusLine>
    );
  }
  // Both together give "bot AI and sandbox time", one alone just its own words. With neither the
  // string is empty and nothing is drawn, even when server is set.
  const used = [ai && 'bot AI', sandbox && 'sandbox time'].filter(Boolean).join(' and ');
  if (!used) return null;
  return (
    <BotStatusLine>
      {server ? "This server has used your plan's" : "You've used your plan's"} {used} for this
      month. Bots keep working during the beta. {link('See your plan')}
    </BotStatusLine>
  );
}

type BotErrorProps = {
  message: string;
  /** What the person can do about it. */
  next?: string;
  /** It failed before anybody looked, so nobody is alarmed. */
  isPast?: boolean;
  /**
   * Each button is there only with its handler; without both, the group around them goes too and
   * leaves no gap.
   */
  onRetry?: (() => unknown) | undefined;
  onOpenPlan?: (() => void) | undefined;
};

export const BotError = ({ message, next, isPast, onRetry, onOpenPlan }: BotErrorProps) => (
  <Alert
    role={isPast ? undefined : 'alert'}
    className="flex w-fit max-w-[min(100%,var(--measure))] items-center gap-2.5"
  >
    <CircleAlert className="text-destructive" />
    <div className="min-w-24 flex-1">
      <AlertTitle className="wrap-anywhere whitespace-normal">{message}</AlertTitle>
      {next && <AlertDescription>{next}</AlertDescription>}
    </div>
    {(onOpenPlan || onRetry) && (
      <div className="ms-2 flex min-w-0 flex-wrap justify-end gap-2">
        {onOpenPlan && (
          <Button variant="outline" size="sm" onClick={onOpenPlan}>
            See plans
          </Button>
        )}
        {onRetry && (
          <Button
            variant="outline"
            size="sm"
            data-agent-confirm="Asks the bot again, for you"
            onClick={onRetry}
          >
            Try again
          </Button>
        )}
      </div>
    )}
  </Alert>
);

/**
 * In a narrow head container, up to 26rem, the word is hidden from view only, so screen readers
 * still have a name for the button.
 */
export const StopButton = ({ onStop }: { onStop: () => unknown }) => (
  <Button
    variant="outline"
    size="sm"
    title="Stop"
    onClick={onStop}
    className="@max-[26rem]/head:px-2"
  >
    <Square className="size-3 fill-current" />
    <span className="@max-[26rem]/head:sr-only">Stop</span>
  </Button>
);

/**
 * What onUndo gives back isn't awaited here, so the caller has to deal with a failure.
 */
export const UndoButton = ({ onUndo }: { onUndo: () => unknown }) => (
  <Button
    variant="ghost"
    size="sm"
    data-agent-confirm="Takes back what the bot changed"
    onClick={onUndo}
    className="-ms-2.5 w-fit text-muted-foreground"
  >
    <Undo2 />
    Undo changes
  </Button>
);
