import { Check, ShieldAlert, TriangleAlert, X } from 'lucide-react';
import { useState } from 'react';
import { SteadyAnswers } from '#storybook/src/components/app/steady-answers.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type ApprovalCardProps = {
  bot: string;
  /** What it wants to do. */
  what: string;
  /** Exactly that, where it is a command. */
  command?: string | undefined;
  why?: string | undefined;
  status: 'pending' | 'approved' | 'refused';
  /** Who decided. */
  by?: string | undefined;
  /** Who may decide, where that isn't the person looking. */
  waiting?: string | undefined;
  /** Somebody else's message began it. */
  unasked?: boolean | undefined;
  onDecide?: ((approve: boolean) => Promise<unknown>) | undefined;
};

/** A step that a bot takes only when a person lets it. */
export function ApprovalCard(props: ApprovalCardProps) {
  const { bot, what, command, why, status, waiting, unasked } = props;
  const pending = status === 'pending';
  // Nobody is alarmed by what was decided before they came.
  const [isNews] = useState(pending);
  return (
    <div
      role={isNews ? 'alert' : undefined}
      className={cn(
        'inset-ring grid w-115 max-w-full grid-cols-[1.125rem_minmax(0,1fr)] gap-x-3 rounded-xl bg-card py-3.5 ps-4 pe-4.5',
        // What is decided wants nothing of anybody any more.
        pending ? 'inset-ring-about-you-line shadow-slip' : 'inset-ring-border',
      )}
    >
      <ShieldAlert
        className={cn('mt-px size-4.5', pending ? 'text-warning' : 'text-muted-foreground')}
      />
      <div className="grid grid-cols-1 justify-items-start">
        <p className="wrap-anywhere font-semibold">{bot} wants to</p>
        {command ? (
          <>
            <code className="wrap-anywhere my-2 rounded-sm bg-muted px-2.25 py-1.25 font-mono text-note">
              {command}
            </code>
            {why && (
              <p dir="auto" className="wrap-anywhere text-muted-foreground">
                {why}
              </p>
            )}
          </>
        ) : (
          <p dir="auto" className="wrap-anywhere">
            {what}
          </p>
        )}
        {unasked && pending && (
          <p className="wrap-anywhere mt-2 flex gap-1.5 font-medium text-caption text-warning">
            <TriangleAlert className="size-3.5" />
            You didn't ask for this. Someone else's message started it.
          </p>
        )}
        <div className="wrap-anywhere mt-3 flex min-h-7 max-w-full items-center gap-2 text-muted-foreground text-note">
          {!pending && <Outcome {...props} />}
          {pending && waiting && (
            <>
              <QuietSpinner className="size-3.5" />
              Waiting for {waiting}
            </>
          )}
          {pending && !waiting && <Decision {...props} />}
        </div>
      </div>
    </div>
  );
}

const Outcome = ({ status, by }: ApprovalCardProps) => (
  <>
    {status === 'approved' ? <Check className="text-success" /> : <X />}
    {status === 'approved' ? 'Approved' : 'Denied'}
    {by && ` by ${by}`}
  </>
);

/** Only a person decides: a bot that works the page doesn't get to see the buttons. */
function Decision({ what, onDecide }: ApprovalCardProps) {
  const [busy, setBusy] = useState(false);
  const decide = async (approve: boolean) => {
    setBusy(true);
    await onDecide?.(approve).catch(() => {
      // Whoever asked the backend has told why.
    });
    setBusy(false);
  };
  // Whoever works with the keyboard keeps their place, should the answer not get through.
  const state = { disabled: busy || !onDecide, focusableWhenDisabled: busy };
  return (
    <SteadyAnswers asked={what} data-agent-hidden="" className="flex min-w-0 flex-wrap gap-2">
      <Button
        size="sm"
        aria-label={`Approve: ${what}`}
        {...state}
        onClick={() => void decide(true)}
      >
        Approve
      </Button>
      <Button
        variant="outline"
        size="sm"
        aria-label={`Deny: ${what}`}
        {...state}
        onClick={() => void decide(false)}
      >
        Deny
      </Button>
    </SteadyAnswers>
  );
}
