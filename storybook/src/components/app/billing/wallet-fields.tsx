/** A wallet that several people share: what is in it, what came in, and who uses it. */
import { useState } from 'react';
import type { AutoTopUp, SeatPlan, Wallet, WalletLimit } from '#backend/records/billing.ts';
import { AutoTopUpDialog } from '#storybook/src/components/app/billing/auto-top-up-dialog.tsx';
import { LoadFailedAlert, LoadingBlocks } from '#storybook/src/components/app/billing/loading.tsx';
import { FIGURE } from '#storybook/src/components/app/billing/plan-balance.tsx';
import {
  type AddWay,
  LimitDialog,
  WalletAddDialog,
} from '#storybook/src/components/app/billing/wallet-dialogs.tsx';
import { Adds, Budgets, People } from '#storybook/src/components/app/billing/wallet-lists.tsx';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { longDate } from '#storybook/src/lib/format-time.ts';
import { tellFailure } from '#storybook/src/lib/tell-failure.ts';
import { MICROS, usd } from '#storybook/src/lib/usage/money.ts';

/**
 * Completes the words "in … wallet" below the balance. As a `Record` over the kinds, it won't
 * type-check if a new kind has no words.
 */
const KIND_WORDS: Record<Wallet['kind'], string> = {
  person: 'your',
  bot: "this bot's",
  project: "this project's",
  server: "this server's",
};

/**
 * The price of one seat for one period, in dollars: a month for `business`, a year for
 * `business-yearly`. The dialog and hint in `ServerBusiness` write the same prices out as text, so
 * a change of price has to be made in both.
 */
const SEAT_DOLLARS: Record<SeatPlan, number> = { business: 30, 'business-yearly': 300 };

/**
 * Fills in the fields for a wallet that has no top-up settings, when `onTopUp` needs a whole
 * record to turn it off.
 */
const NO_TOP_UP: AutoTopUp = {
  enabled: false,
  thresholdMicros: 5 * MICROS,
  amountMicros: 20 * MICROS,
  monthlyLimitMicros: 0,
};

/**
 * The handlers are optional because they decide what is offered: a control whose handler is
 * missing isn't drawn. The wallet's own flags can still hide one that is there.
 */
type WalletFieldsProps = {
  /** Nothing while it loads. */
  readonly wallet: Wallet | undefined;
  /**
   * Takes precedence over the wallet, so a failed load replaces what was shown before.
   */
  readonly error?: string | undefined;
  /**
   * Disables "Add credits" and the buttons of the seat bill.
   */
  readonly busy?: boolean;
  /**
   * Used only if the wallet has `buying` set.
   */
  readonly onAdd?: ((micros: number, way: AddWay) => Promise<unknown>) | undefined;
  /** Somebody is about to say how much. */
  readonly onAddBegin?: () => void;
  /**
   * Gets a whole record in both cases: from the dialog when it is turned on, and from the switch,
   * with `enabled` false, when it is turned off.
   */
  readonly onTopUp?: ((topUp: AutoTopUp) => Promise<unknown>) | undefined;
  readonly onLimit?:
    | ((subject: string, micros: number | undefined) => Promise<unknown>)
    | undefined;
  /** Where the person ends the seats that they pay for. */
  readonly onManageSeats?: (() => void) | undefined;
  /** Pays for seats that would end. */
  readonly onKeepSeats?: ((plan: SeatPlan) => void) | undefined;
  /**
   * Goes only to the alert for a failed load.
   */
  readonly onRetry: () => void;
};

/**
 * Settles the failed and the loading state first, so `Fields` can count on a wallet and hold its
 * state without checks.
 */
export function WalletFields({ wallet, error, onRetry, ...props }: WalletFieldsProps) {
  if (error !== undefined) {
    return <LoadFailedAlert title="Can't show this wallet" error={error} onRetry={onRetry} />;
  }
  if (!wallet) return <LoadingBlocks label="Loading the wallet" />;
  return <Fields wallet={wallet} {...props} />;
}

/**
 * The same props without those that `WalletFields` has used up, and with the wallet no longer
 * optional.
 */
type FieldsProps = Omit<WalletFieldsProps, 'wallet' | 'error' | 'onRetry'> & {
  readonly wallet: Wallet;
};

/**
 * What remains in `on` is `onManageSeats` and `onKeepSeats`, which only `SeatBill` needs.
 */
function Fields({ wallet, busy = false, onAdd, onAddBegin, onTopUp, onLimit, ...on }: FieldsProps) {
  // One state for all the dialogs, so two can't be open together. It holds a word for adding or
  // top-up, the `WalletLimit` itself for a limit, and undefined for none. The add dialog stays
  // mounted and gets `open`, while the other two are mounted on opening and so begin with the
  // current values.
  const [open, setOpen] = useState<'add' | 'topUp' | WalletLimit>();
  const { name, buying, controls, editLimits, autoTopUp, budgets, business } = wallet;
  const close = () => setOpen(undefined);
  // Of the values that `open` can have, only a `WalletLimit` is an object, so this both finds the
  // limit and narrows its type.
  const limit = typeof open === 'object' ? open : undefined;
  // Joins the handler and the wallet's flag in one value, so the button and its dialog can't
  // disagree on whether adding is possible.
  const adds = buying ? onAdd : undefined;
  // Top-up needs `controls` as well as `buying`, so somebody may be able to add credits without
  // being offered this switch.
  const topsUp = controls && buying ? onTopUp : undefined;

  return (
    <>
      <div className="-my-1 flex flex-wrap items-center gap-x-4 gap-y-2">
        <Balance wallet={wallet} />
        {adds && (
          <Button
            size="sm"
            variant="outline"
            disabled={busy}
            onClick={() => {
              // Tells the caller before the dialog opens, ahead of any amount being chosen.
              onAddBegin?.();
              setOpen('add');
            }}
          >
            Add credits
          </Button>
        )}
      </div>
      {topsUp && (
        <SettingsSection>
          <SettingSwitch
            id="wallet-auto-top-up"
            label="Auto top-up"
            hint={sayTopUp(autoTopUp)}
            checked={!!autoTopUp?.enabled}
            // Turning it on asks at the end.
            confirm={
              autoTopUp?.enabled
                ? 'Lets this wallet run empty, for all who draw from it'
                : undefined
            }
            onCheckedChange={(on) =>
              on
                ? setOpen('topUp')
                : void tellFailure(topsUp({ ...(autoTopUp ?? NO_TOP_UP), enabled: false }))
            }
          />
        </SettingsSection>
      )}
      {business && controls && <SeatBill wallet={wallet} busy={busy} {...on} />}
      <Adds adds={wallet.adds} />
      <People wallet={wallet} onLimit={editLimits && onLimit ? setOpen : undefined} />
      {budgets && <Budgets budgets={budgets} onLimit={controls && onLimit ? setOpen : undefined} />}

      {adds && <WalletAddDialog open={open === 'add'} name={name} onAdd={adds} onClose={close} />}
      {topsUp && open === 'topUp' && (
        <AutoTopUpDialog topUp={autoTopUp ?? undefined} onSave={topsUp} onClose={close} />
      )}
      {limit && onLimit && (
        <LimitDialog
          key={limit.subject}
          limit={limit}
          // Where the server's own wallet stops paying, nobody else begins.
          business={business && wallet.kind === 'server'}
          onSave={(micros) => onLimit(limit.subject, micros)}
          onClose={close}
        />
      )}
    </>
  );
}

/**
 * The amount, with a sentence on what follows when it is at or below zero. Credits on hold are
 * told apart, as they aren't in the balance yet.
 */
function Balance({ wallet }: { wallet: Wallet }) {
  const { balanceMicros: balance, pendingMicros, business, kind } = wallet;
  // Null means that the balance couldn't be read, which is not the same as 0. It has to be caught
  // here, or the tests below would call the wallet empty.
  if (balance === null) {
    return (
      <p className="min-w-48 flex-1 text-muted-foreground">
        Plenora can't read this wallet's balance right now. Try again in a few minutes.
      </p>
    );
  }
  // Below zero is `owes`, exactly zero is `empty`, and anything above is `ok`.
  const state = balance < 0 ? 'owes' : balance ? 'ok' : 'empty';
  // The size of the debt without its sign, because the figure puts its own minus in front and the
  // sentence already says "owes".
  const debt = usd(Math.abs(balance));
  return (
    <div
      data-state={state}
      className="flex min-w-48 flex-1 flex-col text-pretty text-muted-foreground text-note"
    >
      <p className="flex flex-wrap items-baseline gap-x-1.75 text-body">
        <span className={cn(FIGURE, state === 'owes' && 'text-destructive')}>
          {state === 'owes' ? `-${debt}` : usd(balance)}
        </span>
        in {KIND_WORDS[kind]} wallet
      </p>
      {state === 'owes' && (
        <p>
          This wallet owes {debt} from use after it ran out. The next credits added settle that
          first.
        </p>
      )}
      {state === 'empty' && (
        <p>
          {!business
            ? "Empty. When it's empty, the next wallet in line pays, and then the person who asked."
            : kind === 'server'
              ? 'Empty. Bots here stop until a billing admin adds credits.'
              : "Empty. When it's empty, the server's wallet pays."}
        </p>
      )}
      {pendingMicros > 0 && (
        <p>{usd(pendingMicros)} more is on hold and can be used once the wait ends.</p>
      )}
    </div>
  );
}

/**
 * While top-up is off, a reason given in `offReason` is shown in place of the usual invitation to
 * turn it on. This covers null too, for a wallet that never had it.
 */
function sayTopUp(topUp: AutoTopUp | null): string {
  if (!topUp?.enabled) {
    return (
      topUp?.offReason || 'Off. Turn it on to add credits from your card when this wallet runs low.'
    );
  }
  // All three amounts are in micros and go through `usd`: what is added, the balance that sets it
  // off, and the most in a month.
  const { amountMicros, thresholdMicros, monthlyLimitMicros } = topUp;
  return `Adds ${usd(amountMicros)} from your card when the balance drops below ${usd(thresholdMicros)}, up to ${usd(monthlyLimitMicros)} a month.`;
}

type SeatBillProps = Pick<FieldsProps, 'wallet' | 'busy' | 'onManageSeats' | 'onKeepSeats'>;

/**
 * Shows the next bill, or that there is none because the seats end. A wallet without a seat count
 * or a plan gets no section, though a count of 0 still does.
 */
function SeatBill({ wallet, busy, onManageSeats, onKeepSeats }: SeatBillProps) {
  const { seats, plan, seatsEndAt, seatsPayer } = wallet;
  if (seats === undefined || !plan) return null;
  // In micros, as `usd` expects.
  const price = SEAT_DOLLARS[plan] * MICROS;
  const period = plan === 'business-yearly' ? 'year' : 'month';
  // Seats times the price for the plan's own period: 4 seats come to 120 dollars a month on
  // `business`, and to 1200 dollars a year on `business-yearly`.
  const bill = `${seats} ${seats === 1 ? 'seat' : 'seats'}: ${usd(seats * price)} a ${period}`;
  // With an end date nothing more is billed, so the bill moves into the hint as what going on
  // would cost. The button passes on the current plan, so the period stays the same.
  if (seatsEndAt !== undefined) {
    return (
      <SettingsSection title="Next bill">
        <SettingRow
          label={`None: the seats end on ${longDate(seatsEndAt)}`}
          hint={`Bots and building pause then. If you go on with them, you pay from that day on. ${bill}.`}
        >
          {onKeepSeats && (
            <Button
              size="sm"
              variant="outline"
              disabled={busy}
              data-agent-confirm="Opens the payment page for the seats"
              onClick={() => onKeepSeats(plan)}
            >
              Go on with them
            </Button>
          )}
        </SettingRow>
      </SettingsSection>
    );
  }
  // A `seatsPayer` is named as the one who pays, and then "End seats" is left out. It shows only
  // where no payer is named and the caller gave `onManageSeats`.
  return (
    <SettingsSection title="Next bill">
      <SettingRow
        label={bill}
        hint={`The next bill charges ${usd(price)} for each seat, and each seat adds $20 a month of credits to this wallet.${seatsPayer ? ` ${seatsPayer} pays it.` : ''}`}
      >
        {!seatsPayer && onManageSeats && (
          <Button
            size="sm"
            variant="ghost"
            disabled={busy}
            data-agent-confirm="Opens your billing account"
            onClick={onManageSeats}
          >
            End seats
          </Button>
        )}
      </SettingRow>
    </SettingsSection>
  );
}
