/** What there is to say of a whole reply: limits, failures, and the way back. */
import { CircleAlert, Square, Undo2 } from 'lucide-react';
import { BotStatusLine } from '#storybook/src/components/app/bot-reply/status-lines.tsx';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

type PlanNoticeProps = Partial<NonNullable<ChatLine['overPlan']>> & { onOpenPlan: () => void };

export function PlanNotice({ ai, sandbox, credits, low, server, onOpenPlan }: PlanNoticeProps) {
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
  onRetry?: (() => unknown) | undefined;
  onOpenPlan?: (() => void) | undefined;
};

export const BotError = ({ message, next, onRetry, onOpenPlan }: BotErrorProps) => (
  <Alert className="w-fit max-w-measure">
    <CircleAlert className="text-destructive" />
    <AlertTitle className="wrap-anywhere whitespace-normal">{message}</AlertTitle>
    {next && <AlertDescription>{next}</AlertDescription>}
    {(onOpenPlan || onRetry) && (
      <div className="col-start-2 mt-2 flex flex-wrap gap-2">
        {onOpenPlan && (
          <Button variant="outline" size="sm" onClick={onOpenPlan}>
            See plans
          </Button>
        )}
        {onRetry && (
          <Button variant="outline" size="sm" onClick={onRetry}>
            Try again
          </Button>
        )}
      </div>
    )}
  </Alert>
);

export const StopButton = ({ onStop }: { onStop: () => unknown }) => (
  <Button variant="outline" size="sm" onClick={onStop}>
    <Square className="size-3 fill-current" />
    Stop
  </Button>
);

export const UndoButton = ({ onUndo }: { onUndo: () => unknown }) => (
  <Button
    variant="ghost"
    size="sm"
    onClick={onUndo}
    className="-ms-2.5 w-fit text-muted-foreground"
  >
    <Undo2 />
    Undo changes
  </Button>
);
