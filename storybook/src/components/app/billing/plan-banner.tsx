/** Tells of a payment that failed, or of credits that run out. */
import { CircleAlert, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { longDate } from '#storybook/src/lib/format-time.ts';
import { LOW_SHARE, usd } from '#storybook/src/lib/usage/money.ts';
import type { CreditBalance, PlanUsage } from '#storybook/src/lib/usage/plan-usage.ts';

type BannerProps = {
  readonly usage: PlanUsage;
  /**
   * Each of these callbacks brings its button; without the callback, the button is left out.
   */
  readonly onUpgrade?: (() => void) | undefined;
  readonly onBuy?: (() => void) | undefined;
  readonly onManage?: (() => void) | undefined;
};

/**
 * Shows one notice at most. A failed payment comes first and hides a low balance; with neither,
 * nothing is rendered.
 */
export function Banner({ usage, onUpgrade, onBuy, onManage }: BannerProps) {
  const { balance, paymentFailed, paused } = usage;
  // Made once for the two notices that may show it. Without onBuy it is undefined, which React
  // renders as nothing.
  const addCredits = onBuy && (
    <Button
      size="sm"
      variant="outline"
      aria-label="Add credits to keep bots working"
      onClick={onBuy}
    >
      Add credits
    </Button>
  );

  if (paymentFailed !== undefined) {
    // Whatever failed that isn't the subscription is spoken of as auto top-up.
    const ofPlan = paymentFailed === 'subscription';
    return (
      <Notice
        tone="payment"
        title={
          ofPlan ? "Your last payment didn't go through" : "Auto top-up couldn't charge your card"
        }
        text={
          ofPlan
            ? 'Update your card in Manage plan so your plan keeps going.'
            : 'Auto top-up is off for now. You can add credits, or turn it back on below.'
        }
      >
        {ofPlan
          ? onManage && (
              <Button
                size="sm"
                variant="outline"
                aria-label="Manage plan to update your card"
                data-agent-confirm="Opens your billing account"
                onClick={onManage}
              >
                Manage plan
              </Button>
            )
          : addCredits}
      </Notice>
    );
  }

  // With nothing included there is no share to measure by, and 0 left of 0 would otherwise pass
  // for used up.
  if (!balance || balance.includedMicros <= 0) return null;
  const { leftMicros, includedMicros, resetsAt, ends } = balance;
  const out = leftMicros <= 0;
  // The same bound as in Balance, so that the banner and the balance's state agree. Exactly at the
  // bound counts as low.
  if (!out && leftMicros > includedMicros * LOW_SHARE) return null;
  return (
    <Notice
      tone={out ? 'out' : 'low'}
      title={sayLeft(out, balance)}
      // Where the plan ends, that day brings no new ones.
      text={sayNext(out, paused, ends ? undefined : resetsAt)}
    >
      {addCredits}
      {onUpgrade && (
        <Button size="sm" variant={onBuy ? 'outline' : 'default'} onClick={onUpgrade}>
          See plans
        </Button>
      )}
    </Notice>
  );
}

/**
 * Without a reset date the words depend on bought. With one they speak of the month, and bought
 * isn't looked at.
 */
function sayLeft(out: boolean, { leftMicros: left, resetsAt, bought }: CreditBalance): string {
  if (resetsAt === undefined) {
    if (bought) return out ? 'Your credits are used up' : `${usd(left)} of credits left`;
    return out ? 'Your starter credit is used up' : `${usd(left)} of starter credit left`;
  }
  return out ? "This month's credits are used up" : `${usd(left)} of credits left this month`;
}

/**
 * While bots aren't paused the date plays no part, as running out stops nothing.
 */
function sayNext(out: boolean, paused: boolean, resetsAt: number | undefined): string {
  if (!paused) {
    return out
      ? 'Bots keep working during the beta.'
      : 'When they run out, bots keep working during the beta.';
  }
  const rest = 'Chat, DMs and voice work as before.';
  // Undefined for a balance that never resets and also for a plan that ends, since the caller
  // drops the date then. In both, waiting doesn't bring credits back, so the text points to
  // picking a plan.
  if (resetsAt === undefined) {
    return `${out ? "Bots can't answer" : "After that, bots can't answer"} until you pick a plan. ${rest}`;
  }
  // With credits used up it reads "Bots are paused until" the date; with some left, "After that,
  // bots pause until" it.
  return `${out ? 'Bots are paused' : 'After that, bots pause'} until ${longDate(resetsAt)}. ${rest}`;
}

type NoticeProps = {
  /**
   * Only 'low' gets the mild look. The other two look alike and differ in data-tone.
   */
  readonly tone: 'out' | 'low' | 'payment';
  readonly title: string;
  readonly text: string;
  readonly children?: ReactNode;
};

/**
 * The box for the buttons hides itself when it is empty. That works because buttons left out by
 * the caller render nothing at all, so the box takes no gap in the row.
 */
const Notice = ({ tone, title, text, children }: NoticeProps) => (
  <Alert
    data-tone={tone}
    variant={tone === 'low' ? 'default' : 'destructive'}
    className={cn(
      '-mt-4 flex flex-wrap items-center gap-x-4 gap-y-2.5 rounded-xl px-4 py-2.5',
      tone === 'low' ? 'bg-about-you inset-ring-0' : 'bg-destructive-soft inset-ring-0',
    )}
  >
    <div className="grid min-w-56 flex-1 grid-cols-[1rem_minmax(0,1fr)] gap-x-2.5 [&>svg]:mt-0.25">
      {tone === 'low' ? <TriangleAlert className="text-warning" /> : <CircleAlert />}
      <AlertTitle className="whitespace-normal">{title}</AlertTitle>
      <AlertDescription>{text}</AlertDescription>
    </div>
    <div className="flex min-w-0 max-w-full flex-wrap gap-2 text-foreground empty:hidden *:data-[variant=outline]:bg-card">
      {children}
    </div>
  </Alert>
);
