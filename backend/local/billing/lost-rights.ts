/**
 * Whoever pays for something again and again does so by a right: they decide about the wallet that it
 * fills. Once they don't, nothing more is booked on them, and the next one can take it over.
 */
import { sayDay } from '#backend/local/billing/months.ts';
import { paidUntil } from '#backend/local/billing/periods.ts';
import { controlsWallet, findWallet, tellSeats } from '#backend/local/billing/wallet-rights.ts';
import { authorName, hasEmail } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** Looks at all that anybody pays for: a right can be lost in many ways. */
export function endLostPayments(backend: Backend) {
  const { subscriptions, wallets, modelKeys } = backend.tables;
  const isLost = (wallet: string, payerId: string) =>
    !controlsWallet(backend.tables, wallet, payerId);

  for (const [wallet, running] of subscriptions) {
    const { ends, by_id } = running;
    if (ends || !isLost(wallet, by_id)) continue;
    subscriptions.patch(wallet, { ends: true });
    tellSeats(backend, wallet);
    const until = sayDay(paidUntil(running));
    tell(backend, wallet, by_id, {
      payer: `Its seats are paid for until ${until}, and you pay nothing after that.`,
      next: `Its seats end on ${until}, unless you go on with them on its page "Billing".`,
    });
  }
  for (const [wallet, { top_up }] of wallets) {
    if (!top_up?.enabled || !isLost(wallet, top_up.by_id)) continue;
    wallets.patch(wallet, { top_up: { ...top_up, enabled: false, lost: true } });
    tell(backend, wallet, top_up.by_id, {
      payer: "Your card doesn't add credits there any more.",
      next: 'Auto top-up is off until you turn it on with your own card.',
    });
  }
  for (const [wallet, { by_id }] of modelKeys) {
    if (!by_id || !isLost(wallet, by_id)) continue;
    modelKeys.delete(wallet);
    tell(backend, wallet, by_id, {
      payer: "Its bots don't use your model key any more.",
      next: 'Its bots have no model key until you add yours.',
    });
  }
}

/** Tells whoever paid, and those who could from now on. */
function tell(
  backend: Backend,
  walletId: string,
  payerId: string,
  words: { payer: string; next: string },
) {
  const { tables, records, mail } = backend;
  const wallet = findWallet(tables, walletId);
  if (!wallet) return;
  const { name, server } = wallet;
  const payer = authorName(tables, payerId);
  const say = (personId: string, text: string) => {
    const account = tables.accounts.get(personId);
    if (account && hasEmail(account)) records.onceSaved(() => mail(account.email, text));
  };
  say(payerId, `You don't decide about the credits of "${name}" any more. ${words.payer}`);
  for (const { person_id } of server?.members ?? []) {
    if (person_id === payerId || !controlsWallet(tables, walletId, person_id)) continue;
    say(
      person_id,
      `${payer} doesn't decide about the credits of "${name}" any more. ${words.next}`,
    );
  }
}
