/** The months of what is subscribed to, and for how many of them is paid at once. */
import { serverWallet } from '#backend/local/billing/credits.ts';
import { monthsAfter } from '#backend/local/billing/months.ts';
import { monthsPaid } from '#backend/local/billing/plans.ts';
import type { Subscription } from '#backend/local/billing/tables.ts';
import type { Tables } from '#backend/local/tables.ts';

export const periodEnd = ({ began_at, months }: Subscription) => monthsAfter(began_at, months);

export const periodStart = ({ began_at, months }: Subscription) =>
  monthsAfter(began_at, months - 1);

/** When a server's seats end, where nobody goes on with them. */
export function seatsEnd({ subscriptions }: Tables, serverId: string): { endsAt?: number } {
  const running = subscriptions.get(serverWallet(serverId));
  return running?.ends ? { endsAt: paidUntil(running) } : {};
}

/** When it ends, or is paid for again. */
export function paidUntil(subscription: Subscription): number {
  const { began_at, months } = subscription;
  const each = monthsPaid(subscription);
  return monthsAfter(began_at, Math.ceil(months / each) * each);
}
