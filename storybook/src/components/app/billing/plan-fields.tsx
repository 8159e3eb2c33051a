/** The page of a person's own plan: what they have, what is left, and where it went. */
import { Check } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { AutoTopUp } from '#backend/records/billing.ts';
import { AutoTopUpDialog } from '#storybook/src/components/app/billing/auto-top-up-dialog.tsx';
import { BuyCreditsDialog } from '#storybook/src/components/app/billing/buy-credits-dialog.tsx';
import { Buying } from '#storybook/src/components/app/billing/buying.tsx';
import { LoadFailedAlert, LoadingBlocks } from '#storybook/src/components/app/billing/loading.tsx';
import { Balance } from '#storybook/src/components/app/billing/plan-balance.tsx';
import { Banner } from '#storybook/src/components/app/billing/plan-banner.tsx';
import { WhereItWent } from '#storybook/src/components/app/billing/where-it-went.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { longDate, time } from '#storybook/src/lib/format-time.ts';
import { tellFailure } from '#storybook/src/lib/tell-failure.ts';
import type { PlanUsage } from '#storybook/src/lib/usage/plan-usage.ts';

const PRICING =
  "AI is charged at the model's list price plus 10%. Sandbox time and hosting are charged at what they cost us.";

/**
 * Only 'changed' carries what, and it selects the sentence in THANKS, so a new kind needs an entry
 * there too.
 */
export type PaymentState =
  | { readonly state: 'waiting' | 'checking' | 'unseen' }
  | { readonly state: 'changed'; readonly what: 'plan' | 'credits' | 'topUp' };

type PlanFieldsProps = {
  /** Nothing while it loads. */
  readonly usage: PlanUsage | undefined;
  /** Why there is nothing to show. */
  readonly error?: string | undefined;
  /**
   * Without it no notice is shown.
   */
  readonly payment?: PaymentState | undefined;
  /** A payment page is on its way. */
  readonly opening?: boolean;
  readonly onUpgrade: () => void;
  /** Only where something runs that is paid for. */
  readonly onManage?: (() => void) | undefined;
  /**
   * Reopening and canceling are offered while a payment is waiting, and checking once it is
   * unseen.
   */
  readonly onReopen: () => void;
  readonly onCancel: () => void;
  readonly onCheck: () => void;
  readonly onRetry: () => void;
  /**
   * Works only together with onTopUp: if either is missing, the whole buying part is left out.
   */
  readonly onBuy?: ((micros: number) => Promise<unknown>) | undefined;
  readonly onTopUp?: ((topUp: AutoTopUp) => Promise<unknown>) | undefined;
};

/**
 * The error is asked for first, so it hides usage that may still be there. Even an empty text
 * counts as an error, since only undefined means none.
 */
export function PlanFields({ usage, error, ...on }: PlanFieldsProps) {
  if (error !== undefined) {
    return <LoadFailedAlert title="Can't show your plan" error={error} onRetry={on.onRetry} />;
  }
  if (!usage) return <LoadingBlocks label="Loading your plan" />;
  return <Fields usage={usage} {...on} />;
}

/**
 * Usage is required here, as PlanFields renders Fields only once it has arrived.
 */
type FieldsProps = Omit<PlanFieldsProps, 'usage' | 'error'> & { readonly usage: PlanUsage };

/**
 * Offers one main button: managing for a paid plan where onManage is given, otherwise upgrading if
 * there are offers. A paid plan without onManage can thus still be changed.
 */
function Fields({
  usage,
  payment,
  opening = false,
  onUpgrade,
  onManage,
  onBuy,
  onTopUp,
  ...trip
}: FieldsProps) {
  // One value for both dialogs, so they can't be open at once.
  const [dialog, setDialog] = useState<'buy' | 'topUp'>();
  // Of these, verify only silences the sentence that stands in for a missing balance.
  const { name, detail, renewsAt, endsAt, offers, paid, balance, buying, asOf, verify } = usage;
  // Keeps a second payment from being started during the first. In 'unseen' and 'changed' the
  // buttons work again.
  const busy = opening || payment?.state === 'waiting' || payment?.state === 'checking';
  const canUpgrade = offers.length > 0;
  // Gathers the settings and both callbacks, so that one check proves all of them present, also
  // inside the handlers below.
  const shop = buying && onBuy && onTopUp ? { topUp: buying.topUp, onBuy, onTopUp } : undefined;
  // The banner has no disabled state, so while busy it gets no callbacks and leaves its buttons
  // out. The comma after the type parameter keeps TSX from reading it as a tag.
  const idly = <Callback,>(callback: Callback) => (busy ? undefined : callback);
  const openBuy = () => setDialog('buy');
  const close = () => setDialog(undefined);

  // The two dialogs are mounted differently on purpose: the one for credits stays mounted and
  // keeps its amount, while the one for auto top-up is mounted anew each time and so begins with
  // the present settings. The switch opens the latter only when it passes no settings; turning off
  // is saved at once, through tellFailure.
  return (
    <>
      <PaymentNotice payment={payment} plan={name} {...trip} />
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2 rounded-xl bg-card px-4 py-3 inset-ring inset-ring-border">
        <div className="flex min-w-40 flex-1 flex-col">
          <span className="wrap-anywhere font-semibold text-title">{name}</span>
          <span className="text-pretty text-muted-foreground text-note">
            {detail}
            {renewsAt !== undefined && ` Renews ${longDate(renewsAt)}.`}
            {endsAt !== undefined && ` Ends ${longDate(endsAt)}.`}
          </span>
        </div>
        {paid && onManage ? (
          <Button
            size="sm"
            variant="outline"
            disabled={busy}
            data-agent-confirm="Opens your billing account"
            onClick={onManage}
          >
            Manage plan
          </Button>
        ) : (
          canUpgrade && (
            <Button
              size="sm"
              variant={paid ? 'outline' : 'default'}
              disabled={busy}
              data-agent-confirm="Changes what you pay each month"
              onClick={onUpgrade}
            >
              {paid ? 'Change plan' : 'Upgrade'}
            </Button>
          )
        )}
      </div>
      <Banner
        usage={usage}
        onUpgrade={canUpgrade ? idly(onUpgrade) : undefined}
        onBuy={shop && idly(openBuy)}
        onManage={idly(onManage)}
      />
      {balance ? (
        <Balance {...balance} />
      ) : (
        !verify && (
          <p className="text-muted-foreground">
            Your plan's credit balance isn't showing right now. Your bots keep working.
          </p>
        )
      )}
      <WhereItWent usage={usage} />
      {shop && (
        <Buying
          topUp={shop.topUp}
          busy={busy}
          onBuy={openBuy}
          onTopUp={(topUp) => (topUp ? void tellFailure(shop.onTopUp(topUp)) : setDialog('topUp'))}
        />
      )}
      <div className="flex flex-col gap-1 text-caption text-muted-foreground">
        <p className="text-pretty">
          {PRICING}{' '}
          {asOf === undefined
            ? 'Numbers can be a few minutes behind.'
            : `Hosted use as of ${time(asOf)}.`}
        </p>
        {onManage && (
          <p>
            Invoices and receipts are in Stripe.{' '}
            <Button
              variant="link"
              size="xs"
              disabled={busy}
              data-agent-confirm="Opens your billing account"
              className="h-auto p-0"
              onClick={onManage}
            >
              See invoices
            </Button>
          </p>
        )}
      </div>
      {shop && <BuyCreditsDialog open={dialog === 'buy'} onContinue={shop.onBuy} onClose={close} />}
      {shop && dialog === 'topUp' && (
        <AutoTopUpDialog topUp={shop.topUp} onSave={shop.onTopUp} onClose={close} />
      )}
    </>
  );
}

/**
 * Fields hands over the callbacks it doesn't use itself in one spread, trip, and this picks the
 * ones the notice needs.
 */
type NoticeProps = Pick<FieldsProps, 'payment' | 'onReopen' | 'onCancel' | 'onCheck'> & {
  readonly plan: string;
};

function PaymentNotice({ payment, plan, onReopen, onCancel, onCheck }: NoticeProps) {
  switch (payment?.state) {
    // The state is undefined when there is no payment at all, so this case stands for that.
    case undefined:
      return null;
    case 'waiting':
      return (
        <Notice
          icon={<QuietSpinner />}
          title="Finish in your browser"
          text="This page updates when the payment goes through."
        >
          <Button
            size="sm"
            variant="outline"
            data-agent-confirm="Opens the payment page"
            onClick={onReopen}
          >
            Open the payment page again
          </Button>
          <Button size="sm" variant="ghost" onClick={onCancel}>
            Cancel
          </Button>
        </Notice>
      );
    case 'checking':
      return <Notice icon={<QuietSpinner />} title="Checking your payment…" />;
    case 'changed':
      // The plan's name is passed whichever sentence is chosen, though only the one for 'plan'
      // uses it. It comes from usage, so the new name shows once usage has it.
      return <Notice icon={<Check className="text-online" />} title={THANKS[payment.what](plan)} />;
    // Fields doesn't count this as busy, so the person can check again or start over.
    case 'unseen':
      return (
        <Notice
          title="We haven't seen a payment yet"
          text="If you paid, this page updates within a few minutes."
        >
          <Button size="sm" variant="outline" onClick={onCheck}>
            Check again
          </Button>
        </Notice>
      );
  }
}

/**
 * All are functions, even those with a fixed text, so that the caller can look one up and call it
 * without telling them apart.
 */
const THANKS = {
  credits: () => 'Your credits are in. Thanks.',
  topUp: () => 'Auto top-up is on.',
  plan: (plan: string) => `You're on ${plan}. Thanks for upgrading.`,
};

/**
 * Only the title is required; the other parts are left out of the row when missing.
 */
type NoticeLook = { icon?: ReactNode; title: string; text?: string; children?: ReactNode };

/**
 * As a status it is announced without taking the focus. The text's minimum width lets the buttons
 * wrap below it on a narrow page.
 */
const Notice = ({ icon, title, text, children }: NoticeLook) => (
  <div
    role="status"
    className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-xl bg-muted px-4 py-2.75"
  >
    {icon}
    <div className="flex min-w-40 flex-1 flex-col">
      <span className="wrap-anywhere font-medium">{title}</span>
      {text && <span className="text-muted-foreground text-note">{text}</span>}
    </div>
    {children && <div className="flex min-w-0 max-w-full flex-wrap gap-2">{children}</div>}
  </div>
);
