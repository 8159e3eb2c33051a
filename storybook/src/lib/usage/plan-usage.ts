/** What the page of a person's plan shows, made of the backend's answer. */
import type { AutoTopUp, PlanOffer, PlanStatus } from '#backend/records/billing.ts';
import { MICROS } from '#storybook/src/lib/usage/money.ts';
import { splitsOf, type UsageSplit } from '#storybook/src/lib/usage/split-use.ts';

export type CreditBalance = {
  includedMicros: number;
  usedMicros: number;
  leftMicros: number;
  /** Of monthly credits; those without it came once. */
  resetsAt?: number | undefined;
  /** They aren't the starter credit alone. */
  bought?: boolean | undefined;
  /** What stays then, since it isn't the plan's. */
  lastingMicros?: number | undefined;
  /** The plan ends then, and its credits with it. */
  ends?: boolean | undefined;
};

export type PlanUsage = {
  name: string;
  /** A sentence about it. */
  detail: string;
  renewsAt?: number | undefined;
  endsAt?: number | undefined;
  offers: PlanOffer[];
  paid: boolean;
  balance?: CreditBalance | undefined;
  splits: UsageSplit[];
  /** Bots stop when the credits are used up. */
  paused: boolean;
  /** There is no balance yet: it begins with a verified address. */
  verify: boolean;
  asOf?: number | undefined;
  /** The person may buy credits. */
  buying?: { topUp: AutoTopUp | undefined } | undefined;
  /** "subscription", or anything else for auto top-up. */
  paymentFailed?: string | undefined;
};

export function toUsage(status: PlanStatus): PlanUsage {
  const { name, subscribed, offers, paused, verify, renewsAt, endsAt, hostedAsOf, paymentFailed } =
    status;
  const balance = balanceOf(status);
  return {
    name,
    detail: detailOf(status),
    renewsAt: subscribed ? renewsAt : undefined,
    endsAt: subscribed ? endsAt : undefined,
    offers,
    paid: subscribed,
    balance,
    splits: splitsOf(status, balance?.usedMicros ?? 0),
    paused,
    verify,
    asOf: hostedAsOf,
    buying: status.buying ? { topUp: topUpOf(status.autoTopUp) } : undefined,
    paymentFailed: paymentFailed?.for,
  };
}

export function balanceOf(status: PlanStatus): CreditBalance | undefined {
  const { credits, credit, creditGrant, bought, resetsAt, endsAt } = status;
  if (credits) {
    const { includedMicros, usedMicros, remainingMicros, out, lastingMicros } = credits;
    return {
      includedMicros,
      usedMicros,
      leftMicros: out ? 0 : remainingMicros,
      resetsAt,
      ...(lastingMicros && !out && { lastingMicros }),
      ...(endsAt !== undefined && { ends: true }),
    };
  }
  if (credit === undefined || !creditGrant) return;
  const [includedMicros, leftMicros] = [creditGrant, credit].map((dollars) =>
    Math.round(dollars * MICROS),
  ) as [number, number];
  const usedMicros = includedMicros - leftMicros;
  return { includedMicros, leftMicros, usedMicros, ...(bought && { bought }) };
}

function detailOf({ subscribed, price, verify, credit, bought }: PlanStatus): string {
  if (subscribed && price) return `${price}.`;
  if (verify) return 'Verify your email to get $2 of starter credit.';
  if (!subscribed && credit !== undefined && !bought) {
    return 'Your free starter credit covers the bots you ask, in DMs and in servers.';
  }
  return 'Covers the bots you ask, in DMs and in servers.';
}

export function topUpOf(topUp: AutoTopUp | null | undefined): AutoTopUp | undefined {
  if (!topUp) return;
  const { chargedThisMonthMicros, offReason, ...settings } = topUp;
  return {
    ...settings,
    ...(chargedThisMonthMicros && { chargedThisMonthMicros }),
    ...(offReason && { offReason }),
  };
}
