/*
 * Shows and changes the automatic top-up of a wallet, which is kept in the `top_up` field of its
 * row. `topUpOf` turns that field into what people see. `setTopUp` stores new settings under the
 * person whose card pays, or sends them to a payment first if they have no top-up in the ledger
 * yet.
 */
import { toppedUp, topUp } from '#backend/local/billing/book-top-ups.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { openOrder } from '#backend/local/billing/orders.ts';
import { controlsWallet } from '#backend/local/billing/wallet-rights.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { AutoTopUp, Payment } from '#backend/records/billing.ts';

const LOST =
  "Off, since whoever paid for it doesn't decide about this wallet any more. Turn it on to go on with your card.";

export function topUpOf(backend: Backend, wallet: string): AutoTopUp | null {
  const settings = backend.tables.wallets.get(wallet)?.top_up;
  if (!settings) return null;
  const charged = toppedUp(backend, wallet);
  // They may have got it back since.
  const isLost = settings.lost && !controlsWallet(backend.tables, wallet, settings.by_id);
  return {
    enabled: settings.enabled,
    thresholdMicros: settings.threshold,
    amountMicros: settings.amount,
    monthlyLimitMicros: settings.monthly_limit,
    ...(charged && { chargedThisMonthMicros: charged }),
    ...(isLost && { offReason: LOST }),
  };
}

type Settings = Pick<
  AutoTopUp,
  'enabled' | 'thresholdMicros' | 'amountMicros' | 'monthlyLimitMicros'
>;

/**
 * Keeps the settings at once, or answers where to pay first: the first top-up that somebody pays
 * stands for the saving of their card, and turns it on.
 */
export function setTopUp(call: Call, wallet: string, wanted: Settings): Payment {
  const { me, tables } = call;
  catchUp(call);
  const settings = {
    enabled: wanted.enabled,
    threshold: wanted.thresholdMicros,
    amount: wanted.amountMicros,
    monthly_limit: wanted.monthlyLimitMicros,
  };
  // Read after catching up, which may have changed the row. Spreading it into each write keeps the
  // wallet's limits.
  const held = tables.wallets.get(wallet);
  if (!wanted.enabled) {
    // Turning it off leaves the payer as they were, whoever does it. The new settings carry no
    // `lost`, so saving also clears that mark.
    const by_id = held?.top_up?.by_id ?? me._id;
    tables.wallets.set(wallet, { ...held, top_up: { ...settings, by_id } });
    return {};
  }
  if (settings.monthly_limit < settings.amount) {
    throw new Refusal(400, 'TOO_LITTLE', 'Set a limit of at least the amount it adds.');
  }
  // One earlier top-up of any wallet is enough, as the card belongs to the person.
  const hasCard = [...tables.ledger.values()].some(
    ({ kind, by_id }) => kind === 'topUp' && by_id === me._id,
  );
  if (!hasCard) return openOrder(call, { kind: 'topUp', wallet, settings });
  // Whoever turns it on becomes the payer, even if somebody else was before. It is stored first,
  // since `topUp` is handed only the wallet.
  tables.wallets.set(wallet, { ...held, top_up: { ...settings, by_id: me._id } });
  topUp(call, wallet);
  return {};
}
