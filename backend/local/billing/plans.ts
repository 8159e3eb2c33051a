/** What can be subscribed to. The program takes no money, and the words say so. */
import type { Subscription } from '#backend/local/billing/tables.ts';
import { type PlanOffer, SEAT_PLANS, type SeatPlan } from '#backend/records/billing.ts';

export const MICROS = 1_000_000;
/** Given once, to whoever has verified an address. */
export const STARTER = 2 * MICROS;
/** What each seat adds to the server's wallet, each month. */
export const SEAT_CREDITS = 20 * MICROS;
/** How many months bought credits last. */
export const BOUGHT_MONTHS = 12;
export const FREE_PLAN = 'Free';

const PLANS = [
  { id: 'plus', name: 'Plus', dollars: 20 },
  { id: 'pro', name: 'Pro', dollars: 100 },
];

export const SEATS: Record<SeatPlan, { dollars: number; months: number; name: string }> = {
  business: { dollars: 30, months: 1, name: 'A seat, each month' },
  'business-yearly': { dollars: 300, months: 12, name: 'A seat, each year' },
};

export const planOf = (id: string) => PLANS.find((plan) => plan.id === id);

export const priceOf = ({ dollars }: { dollars: number }) =>
  `$${dollars} a month, not charged here`;

export const offersBeside = (id: string | undefined): PlanOffer[] =>
  PLANS.filter((plan) => plan.id !== id).map((plan) => ({
    id: plan.id,
    name: plan.name,
    price: priceOf(plan),
    includes: [
      `$${plan.dollars} of credits for bots each month`,
      'More credits whenever you need them',
    ],
  }));

export const isSeatPlan = (id: string): id is SeatPlan => SEAT_PLANS.includes(id as SeatPlan);

/** How many months are paid for at once. */
export const monthsPaid = ({ plan }: Subscription) => (isSeatPlan(plan) ? SEATS[plan].months : 1);
