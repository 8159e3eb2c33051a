/*
 * Draws a credit balance: what is left, a meter of what is used, and a line on what becomes of the
 * rest. A reset date selects the monthly wording; without one, bought decides between bought
 * credits and starter credit.
 */
import { cn } from '#storybook/src/lib/cn.ts';
import { longDate } from '#storybook/src/lib/format-time.ts';
import { LOW_SHARE, usd } from '#storybook/src/lib/usage/money.ts';
import type { CreditBalance } from '#storybook/src/lib/usage/plan-usage.ts';
import { Meter, MeterIndicator, MeterTrack } from '#weftkit/bindings/meter.tsx';

export const FIGURE = 'font-semibold text-figure text-foreground tabular-nums';

/**
 * The meter stays within its range: its max is at least 1 even if nothing is included, and 12 used
 * of 10 fills it to 10, while the text still says 12 of 10.
 */
export function Balance({ resetsAt, lastingMicros, ends, bought, ...balance }: CreditBalance) {
  const { includedMicros, usedMicros, leftMicros } = balance;
  const isMonthly = resetsAt !== undefined;
  const used = `${usd(usedMicros)} of ${usd(includedMicros)} used`;
  const out = leftMicros <= 0;
  // Also true when out, so out has to be asked first. The meter's colour looks at the used share
  // instead, since credits that last can leave plenty over when the included ones are nearly gone.
  const low = leftMicros <= includedMicros * LOW_SHARE;
  return (
    <div
      data-state={out ? 'out' : low ? 'low' : 'ok'}
      className="-my-1 flex min-w-0 flex-col text-muted-foreground"
    >
      <div className="flex flex-wrap items-baseline justify-between gap-x-4">
        <p className="wrap-anywhere flex min-w-0 flex-wrap items-baseline gap-x-1.75">
          <span className={FIGURE}>{usd(leftMicros)}</span>
          {isMonthly || bought ? 'of credits left' : 'of starter credit left'}
        </p>
        <p className="wrap-anywhere min-w-0 text-note tabular-nums">{used}</p>
      </div>
      <Meter
        min={0}
        max={Math.max(includedMicros, 1)}
        value={Math.min(usedMicros, includedMicros)}
        aria-label={
          isMonthly ? 'Credits used this month' : bought ? 'Credits used' : 'Starter credit used'
        }
        aria-valuetext={used}
        className="my-2"
      >
        <MeterTrack className="relative h-2 overflow-hidden rounded-full bg-accent-strong">
          <MeterIndicator
            className={cn(
              'h-full rounded-full',
              out
                ? 'bg-destructive'
                : usedMicros >= includedMicros * (1 - LOW_SHARE)
                  ? 'bg-idle'
                  : 'bg-primary',
            )}
          />
        </MeterTrack>
      </Meter>
      <p className="text-note">
        {isMonthly
          ? `${ends ? 'Ends' : 'Resets'} ${longDate(resetsAt)}. ${sayRest(lastingMicros)}`
          : bought
            ? 'Credits you buy last 12 months, also without a plan.'
            : "It was given once and doesn't refill."}
      </p>
    </div>
  );
}

/**
 * Zero and undefined both give the short sentence. Otherwise the sum is named as the part that
 * carries over.
 */
const sayRest = (lasting: number | undefined) =>
  lasting
    ? `Your plan's unused credits don't carry over; the other ${usd(lasting)} does.`
    : "Unused credits don't carry over.";
