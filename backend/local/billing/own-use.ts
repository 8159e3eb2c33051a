import { personWallet } from '#backend/local/billing/credits.ts';
import { costOf, type Use, usesSince } from '#backend/local/billing/ledger.ts';
import { periodStart } from '#backend/local/billing/periods.ts';
import type { Backend } from '#backend/local/shared/backend.ts';

/**
 * What somebody's own credits have paid for: in the present month of their plan, or since the last one
 * has ended.
 */
export function ownUse({ tables }: Backend, personId: string): { uses: Use[]; used: number } {
  const { ledger, subscriptions } = tables;
  const wallet = personWallet(personId);
  const running = subscriptions.get(wallet);
  const last = ledger.in(wallet).findLast(({ kind }) => kind === 'plan');
  const since = running ? periodStart(running) : (last?.until ?? 0);
  const uses = [...usesSince(ledger, wallet, since)].filter((use) => use.wallet === wallet);
  return { uses, used: uses.reduce((sum, use) => sum + costOf(use), 0) };
}
