/** Adding credits by somebody's card whenever a wallet runs low, as they have set it. */
import { buy, personWallet, sumOf } from '#backend/local/billing/credits.ts';
import { monthStart } from '#backend/local/billing/months.ts';
import { controlsWallet } from '#backend/local/billing/wallet-rights.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/** An empty wallet isn't used any more: so this also has its time, with each month's new limit. */
export function topUpAll(backend: Backend) {
  for (const wallet of backend.tables.wallets.keys()) topUp(backend, wallet);
}

/** Adds as often as it takes, within the limit. */
export function topUp(backend: Backend, wallet: string) {
  const { ledger, wallets, subscriptions } = backend.tables;
  const settings = wallets.get(wallet)?.top_up;
  if (!settings?.enabled || ledger.balance(wallet) >= settings.threshold) return;
  const { by_id, threshold, amount, monthly_limit: limit } = settings;
  // Of one's own, credits are bought while a plan runs.
  if (wallet === personWallet(by_id) && !subscriptions.has(wallet)) return;
  if (!controlsWallet(backend.tables, wallet, by_id)) return;
  let left = limit - toppedUp(backend, wallet);
  backend.records.together(() => {
    for (; left >= amount && ledger.balance(wallet) < threshold; left -= amount) {
      const id = `top-up/${crypto.randomUUID()}`;
      buy(backend, { id, kind: 'topUp', by_id, wallet, micros: amount });
    }
  });
}

/** What was added like this in the calendar's month. */
export function toppedUp({ tables, now }: Backend, wallet: string): number {
  const entries = tables.ledger.in(wallet);
  const since = monthStart(now());
  let sum = 0;
  for (let index = entries.length - 1; index >= 0; index--) {
    const entry = entries[index];
    if (!entry || entry.at < since) break;
    if (entry.kind === 'topUp') sum += sumOf(entry.lines.filter((line) => line.wallet === wallet));
  }
  return sum;
}
