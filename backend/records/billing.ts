/** What bots and apps cost, and who pays. All money is whole micros: 1,000,000 to the dollar. */

/** A plan that somebody can switch to. */
export type PlanOffer = {
  id: string;
  name: string;
  price?: string;
  /** What it holds, in short lines. */
  includes: string[];
};

/** Adds credits by itself whenever a balance runs low. */
export type AutoTopUp = {
  enabled: boolean;
  thresholdMicros: number;
  amountMicros: number;
  monthlyLimitMicros: number;
  chargedThisMonthMicros?: number;
  /** Why it is off, where it wasn't the person who turned it off. */
  offReason?: string;
};

/** How a person's own credits stand, and where they went. */
export type PlanStatus = {
  name: string;
  /** Another one once the person has switched. */
  plan: string;
  subscribed: boolean;
  price?: string;
  renewsAt?: number;
  /** When it ends: it isn't renewed. */
  endsAt?: number;
  credits?: {
    includedMicros: number;
    usedMicros: number;
    remainingMicros: number;
    /** Nothing can be drawn any more. */
    out: boolean;
    /** What remains beyond the reset: the plan's own credits don't. */
    lastingMicros?: number;
  };
  resetsAt?: number;
  /** What is left of credits that were given once, and what they were, in dollars. */
  credit?: number;
  creditGrant?: number;
  /** Some of those were bought, and outlived the plan. */
  bought?: boolean;
  /** They get their starter credit once they have verified an address. */
  verify: boolean;
  offers: PlanOffer[];
  /** Bots stop when the credits are used up. */
  paused: boolean;
  paymentFailed?: { for: string };
  buying: boolean;
  autoTopUp?: AutoTopUp | null;
  /** Something runs that they pay for, if only the seats of a server. */
  managing?: boolean;
  /** When the visits of apps were last counted. */
  hostedAsOf?: number;
  meters?: { meter: string; quantity: number; costMicros: number }[];
  breakdown?: UseLine[];
  /** By their ids. */
  names: Record<string, { kind: string; name: string }>;
  /** Null while it can't be counted. */
  hosted?: { projects: { projectId: string; slug: string; costMicros?: number }[] } | null;
};

/** What one project or bot used of one model. */
export type UseLine = {
  source?: string;
  model?: string;
  aiNeurons?: number;
  sandboxSeconds?: number;
};

/** Credits that pay for the bots of a server, a project or one bot. */
export type Wallet = {
  kind: 'person' | 'bot' | 'project' | 'server';
  name: string;
  /** Below 0 while it owes; null where it can't be read. */
  balanceMicros: number | null;
  /** On hold until a wait ends. */
  pendingMicros: number;
  business: boolean;
  /** The person may add to it. */
  buying: boolean;
  /** They decide about it. */
  controls: boolean;
  editLimits: boolean;
  autoTopUp: AutoTopUp | null;
  /** How many the next bill is for, and how they are paid. */
  seats?: number;
  plan?: SeatPlan;
  /** There is no next bill: they end then, unless somebody goes on with them. */
  seatsEndAt?: number;
  /** Who pays for them, by name, where that isn't the person. */
  seatsPayer?: string;
  adds: WalletAdd[];
  /** What people used of it this month. */
  use: { id: string; name: string; usedMicros: number }[];
  /** All that was used of it this month. */
  usedMicros?: number;
  limits: WalletLimit[];
  /** The projects of a server, and how much each may draw in a month. */
  budgets?: { id: string; name: string; usedMicros: number; budgetMicros?: number }[];
};

export type WalletAdd = {
  id: string;
  byName: string;
  /** "moved" from their own credits; anything else was bought. */
  how: string;
  at: number;
  pendingUntil?: number;
  micros: number;
};

export type WalletLimit = {
  /** "user:<person>" or "project:<group>" */
  subject: string;
  name: string;
  /** None: they may use as much as they like. */
  monthlyLimitMicros?: number;
};

/** What follows a payment: the page to make it on, and when its credits can be used. */
export type Payment = { url?: string; readyAt?: number };

export const SEAT_PLANS = ['business', 'business-yearly'] as const;

export type SeatPlan = (typeof SEAT_PLANS)[number];

export type SeatQuote = {
  /** Nothing where a paid seat is free; else how many there will be, and the price of one. */
  charge: { seats: number; priceCents?: number } | null;
};

/** What the bots of a project have read and written. */
export type ProjectUsage = {
  tokens: number;
  threads: { id: string; name: string; turns: number; tokens: number }[];
  /** "default" stands for the automatic one. */
  models: { id: string; turns: number; tokens: number }[];
};
