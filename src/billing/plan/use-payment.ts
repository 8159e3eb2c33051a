/** Waits for a payment that the person makes in their browser. */
import { useEffect, useState } from 'react';
import type { PlanStatus } from '#backend/records/billing.ts';
import { openPaymentPage } from '#src/billing/payment-page.ts';
import { usePlanWatch } from '#src/billing/use-plan-watch.ts';
import type { PaymentState } from '#storybook/src/components/app/billing/plan-fields.tsx';
import { useDeadline } from '#storybook/src/hooks/use-deadline.ts';

/**
 * Counted from the return to the window. At one tick every 2 seconds, a minute makes about 30
 * requests.
 */
const CHECK_FOR_MS = 60_000;
const CHECK_EVERY_MS = 2_000;

type Changed = Extract<PaymentState, { state: 'changed' }>['what'];

/**
 * One payment under way. Without `back` the person is still away paying; `back` starts the minute
 * of checking.
 */
export type PaymentTrip = {
  url: string;
  what: Changed;
  /** Whether the status tells that it went through. */
  done: (status: PlanStatus) => boolean;
  /** When the person came back to the window. */
  back?: number;
};

export function usePayment(status: PlanStatus | undefined, refetch: () => Promise<void>) {
  const [trip, setTrip] = useState<PaymentTrip>();
  const [changed, setChanged] = useState<Changed>();
  const checking = useDeadline(trip?.back === undefined ? undefined : trip.back + CHECK_FOR_MS);

  // Runs for each new status, whatever state the trip is in, so a payment that shows up after the
  // minute still ends it. Clearing the trip keeps the same payment from being announced again.
  useEffect(() => {
    if (!trip || !status || !trip.done(status)) return;
    setTrip(undefined);
    setChanged(trip.what);
  }, [trip, status]);

  function look() {
    // Looking again sets `back` anew, which gives another full minute. A trip that was cancelled
    // meanwhile stays gone.
    setTrip((open) => open && { ...open, back: Date.now() });
    void refetch();
  }

  usePlanWatch({
    every: checking ? CHECK_EVERY_MS : undefined,
    // Only the first return starts the minute. Later ones just refetch, so changing windows
    // doesn't prolong it.
    onFocus: () => (trip && trip.back === undefined ? look() : void refetch()),
    onTick: () => void refetch(),
  });

  return {
    payment: stateOf(trip, checking, changed),
    setChanged,
    start(next: PaymentTrip) {
      openPaymentPage(next.url);
      setTrip(next);
    },
    look,
    reopen: () => trip && openPaymentPage(trip.url),
    cancel: () => setTrip(undefined),
  };
}

/**
 * An open trip goes before an earlier change. If the person came back at 12:00:00, it is
 * 'checking' until 12:01:00 and 'unseen' from then on.
 */
function stateOf(
  trip: PaymentTrip | undefined,
  checking: boolean,
  what: Changed | undefined,
): PaymentState | undefined {
  if (!trip) return what && { state: 'changed', what };
  if (trip.back === undefined) return { state: 'waiting' };
  return { state: checking ? 'checking' : 'unseen' };
}
