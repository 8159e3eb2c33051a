/** Money: a person's own plan, the wallets of what they share, and the seats of business servers. */
import { z } from 'zod';
import { procedure } from '#backend/procedures/declare.ts';
import { id, nothing } from '#backend/procedures/inputs.ts';
import {
  type Payment,
  type PlanStatus,
  SEAT_PLANS,
  type SeatQuote,
  type Wallet,
} from '#backend/records/billing.ts';

const DOLLAR = 1_000_000;
const MAX_DOLLARS = 10_000;

/** Where the person ends up who has paid. The backend has only one such page. */
const returning = { returnUrl: z.string().max(2_000).optional() };

const purchase = z
  .int()
  .min(20 * DOLLAR)
  .max(500 * DOLLAR)
  .multipleOf(20 * DOLLAR);

const micros = z
  .int()
  .min(0)
  .max(MAX_DOLLARS * DOLLAR);

const topUp = {
  enabled: z.boolean(),
  thresholdMicros: micros,
  amountMicros: purchase,
  monthlyLimitMicros: micros,
  ...returning,
};

export const plan = {
  status: procedure(nothing).answers<PlanStatus>(),
  checkout: procedure(z.object({ plan: id, ...returning })).answers<Payment>(),
  buyCredits: procedure(z.object({ amountMicros: purchase, ...returning })).answers<Payment>(),
  /** Turns on by itself with the payment that it asks for. */
  setAutoTopUp: procedure(z.object(topUp)).answers<Payment>(),
  portal: procedure(z.object(returning)).answers<Payment>(),
};

const ofWallet = { walletId: id };

export const wallet = {
  status: procedure(z.object(ofWallet)).answers<Wallet>(),
  buy: procedure(
    z.object({ ...ofWallet, amountMicros: purchase, ...returning }),
  ).answers<Payment>(),
  /** With the same `id` again, nothing more is moved. */
  move: procedure(z.object({ ...ofWallet, amountMicros: purchase, id })).answers<Payment>(),
  setAutoTopUp: procedure(z.object({ ...ofWallet, ...topUp })).answers<Payment>(),
  setLimit: procedure(
    z.object({ ...ofWallet, subject: id, monthlyLimitMicros: micros.nullish() }),
  ).answers<void>(),
};

const ofServer = { serverId: id };
const ofMember = z.object({ ...ofServer, memberId: id });

export const seats = {
  checkout: procedure(
    z.object({ ...ofServer, plan: z.enum(SEAT_PLANS), ...returning }),
  ).answers<Payment>(),
  quote: procedure(ofMember).answers<SeatQuote>(),
  /** Refused where it would cost something else by now than what was quoted: `seats` of the charge. */
  give: procedure(ofMember.extend({ quoted: z.int().nullish() })).answers<void>(),
  take: procedure(ofMember).answers<void>(),
  ask: procedure(z.object(ofServer)).answers<void>(),
  decline: procedure(ofMember).answers<void>(),
};
