/** A person's own plan, and the credits that their bots use. */
import { useState } from 'react';
import type { AutoTopUp, Payment, PlanStatus } from '#backend/records/billing.ts';
import { openClaim } from '#src/account/open-claim.tsx';
import { VerifyEmail } from '#src/account/verify-email.tsx';
import { openPaymentPage, returnUrl } from '#src/billing/payment-page.ts';
import { type PaymentTrip, usePayment } from '#src/billing/plan/use-payment.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { closeSettings } from '#src/settings-state.ts';
import type { SettingsSection } from '#src/workspace/regions.ts';
import { PlanDialog } from '#storybook/src/components/app/billing/plan-dialog.tsx';
import { PlanFields } from '#storybook/src/components/app/billing/plan-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import { toUsage } from '#storybook/src/lib/usage/plan-usage.ts';

const NO_PAGE = "Couldn't open the payment page.";
/**
 * Shown only while no status has come at all. If a later refetch fails, the last known status
 * stays on the page.
 */
const UNREACHABLE =
  "Plenora can't reach billing right now. Bots on a paid plan keep working. On the starter credit, they wait until billing is back.";

/**
 * Shows the plan and starts what costs money. `choose`, `buy` and `topUp` each hand a backend call
 * and a `done` test to `pay`, which starts a trip if there is a page to pay on. `usePayment` then
 * compares each new status with that test. `manage` opens the portal without a trip, so a change
 * made there shows at the next refetch, such as when the window gets focus.
 */
function Plan() {
  const { data: status, error, refetch } = useQuery('plan.status');
  const { payment, setChanged, start, look, reopen, cancel } = usePayment(status, refetch);
  const [open, setOpen] = useState<'plans' | 'verify'>();
  const [opening, setOpening] = useState(false);

  /** Leads to the payment page, if there is one to pay on. */
  async function pay(call: Promise<Payment>, trip: Omit<PaymentTrip, 'url'>) {
    // Takes away the note about an earlier change, so that it doesn't seem to belong to this
    // payment.
    setChanged(undefined);
    setOpening(true);
    try {
      const { url } = await call;
      // With a url, the trip's `done` decides later whether the payment went through. Without one
      // there is nothing to wait for: the status is fetched at once and `pay` gives true.
      if (url) start({ url, ...trip });
      else await refetch();
      return url === undefined;
    } catch (failure) {
      // A guest is sent to claim the account, and `pay` then gives undefined, which `topUp` takes
      // as not saved. Other failures are thrown on with a readable text, for whoever awaits the
      // handler.
      if (needsClaim(failure)) askForClaim();
      else throw new Error(sayError(failure, NO_PAGE), { cause: failure });
    } finally {
      setOpening(false);
    }
  }

  async function choose(plan: string) {
    // Kept from the moment of the click, because `done` is called with later statuses. A refetch
    // that still names the same plan leaves the trip open; the first one with another plan ends
    // it.
    const before = status?.plan;
    const call = rpc.plan.checkout({ plan, returnUrl: returnUrl() });
    await pay(call, { what: 'plan', done: (next) => next.plan !== before });
  }

  async function buy(amountMicros: number) {
    // Any rise above the balance at the click counts as arrived. With 3,000,000 left before,
    // 8,000,000 ends the trip, while 2,900,000, after a bot has used some, doesn't.
    const before = left(status);
    const call = rpc.plan.buyCredits({ amountMicros, returnUrl: returnUrl() });
    await pay(call, { what: 'credits', done: (next) => left(next) > before });
  }

  async function topUp(settings: AutoTopUp) {
    // Picks the four settings by name, so that nothing else on the object is sent along.
    const { enabled, thresholdMicros, amountMicros, monthlyLimitMicros } = settings;
    const isSaved = await pay(
      rpc.plan.setAutoTopUp({
        enabled,
        thresholdMicros,
        amountMicros,
        monthlyLimitMicros,
        returnUrl: returnUrl(),
      }),
      // Its first payment turns it on.
      { what: 'topUp', done: ({ autoTopUp }) => !!autoTopUp?.enabled },
    );
    // Said here only when no payment page was needed. With one, `usePayment` says it once the
    // status shows the top-up enabled. Turning it off gets no note.
    if (isSaved && enabled) setChanged('topUp');
  }

  // Tells failures by a toast instead of throwing, because the button drops the promise and nobody
  // would catch them.
  async function manage() {
    setOpening(true);
    try {
      const { url } = await rpc.plan.portal({ returnUrl: returnUrl() });
      if (url) openPaymentPage(url);
    } catch (failure) {
      if (needsClaim(failure)) askForClaim();
      else toast.error(sayError(failure, NO_PAGE));
    } finally {
      setOpening(false);
    }
  }

  return (
    <div data-setting="plan" className="flex min-w-0 flex-col gap-6.5">
      <PlanFields
        usage={status && toUsage(status)}
        error={error && !status ? UNREACHABLE : undefined}
        payment={payment}
        opening={opening}
        onUpgrade={() => setOpen('plans')}
        onManage={status?.subscribed || status?.managing ? () => void manage() : undefined}
        onReopen={reopen}
        onCancel={cancel}
        onCheck={look}
        onRetry={() => void refetch()}
        onBuy={buy}
        onTopUp={topUp}
      />
      {status?.verify && (
        <Button
          size="sm"
          variant="outline"
          className="-mt-2 self-start"
          onClick={() => setOpen('verify')}
        >
          Verify email
        </Button>
      )}
      {status && open === 'plans' && (
        <PlanDialog
          key={status.plan}
          current={status.name}
          offers={status.offers}
          onContinue={choose}
          onClose={() => setOpen(undefined)}
        />
      )}
      {open === 'verify' && (
        <VerifyEmail
          email=""
          onClose={() => {
            // The address may have been verified meanwhile. Fetching the status again lets the
            // button go once `verify` is no longer set.
            setOpen(undefined);
            void refetch();
          }}
        />
      )}
    </div>
  );
}

/**
 * A missing status or missing credits count as 0, so the first credits to appear are a rise too.
 */
const left = (status: PlanStatus | undefined) => status?.credits?.remainingMicros ?? 0;

const needsClaim = (failure: unknown) => (failure as { code?: string }).code === 'NEEDS_CLAIM';

/** Guests are led to what they lack. */
function askForClaim() {
  closeSettings();
  openClaim();
}

export const plan: SettingsSection = {
  page: 'plan',
  View: Plan,
  rows: [
    {
      anchor: 'plan',
      label: 'Plan and usage',
      keywords: 'billing upgrade allowance cancel end subscription invoice receipt auto top-up',
    },
  ],
};
