/*
 * Answers what a person's plan page asks for: what they subscribe to, what is left of their
 * credits and where the rest went. `status` first brings the books up to date, then reads the
 * subscription, the balance and the person's uses, and `splits` turns those uses into sums by
 * source, model and meter. The procedures that buy something open an order with `openOrder` and
 * leave the booking to the order's page. Amounts are in micros, a millionth of a dollar, except
 * where `status` divides by `MICROS`.
 */
import { personWallet, sumOf } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import type { Entry, Use } from '#backend/local/billing/ledger.ts';
import { openOrder, runningFor } from '#backend/local/billing/orders.ts';
import { ownUse } from '#backend/local/billing/own-use.ts';
import { openPortal } from '#backend/local/billing/pages.ts';
import { periodEnd } from '#backend/local/billing/periods.ts';
import { FREE_PLAN, MICROS, offersBeside, planOf, priceOf } from '#backend/local/billing/plans.ts';
import { giveStarter } from '#backend/local/billing/starter.ts';
import { setTopUp, topUpOf } from '#backend/local/billing/top-up.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { PlanStatus } from '#backend/records/billing.ts';

/** The prices that the client reckons with, in micros. */
const NEURON = 11;
/**
 * About 27.8 micros a second, or 100_000 an hour; not a whole number, so quantities divided by it
 * are fractions.
 */
const SANDBOX_SECOND = 100_000 / 3_600;

/**
 * Entries of these kinds make `status` report `bought` for somebody without a running plan.
 */
const BOUGHT: readonly Entry['kind'][] = ['bought', 'topUp', 'returned'];

export const planProcedures: Router<'plan'> = {
  status(_, call) {
    const { me, tables, pausesBots } = call;
    catchUp(call);
    // Has to come before the balance and `isNew` are read, or a starter given just now would be
    // missing from both.
    giveStarter(call, me._id);
    const wallet = personWallet(me._id);
    const running = tables.subscriptions.get(wallet);
    const plan = planOf(running?.plan ?? '');
    const { uses, used } = ownUse(call, me._id);
    const left = tables.ledger.balance(wallet);
    // Still no starter entry after `giveStarter`, so the client is told that the address is to be
    // verified.
    const isNew = !tables.ledger.has(`starter/${me._id}`);
    // With a known plan running, credits go out in micros. Otherwise they go out in dollars:
    // 500_000 used and 1_500_000 left give a `credit` of 1.5 out of a `creditGrant` of 2. Where
    // both are 0 the spread adds nothing, and those fields are absent.
    return {
      name: plan?.name ?? FREE_PLAN,
      plan: plan?.id ?? 'free',
      subscribed: !!running,
      ...(running && plan
        ? {
            price: priceOf(plan),
            ...{ [running.ends ? 'endsAt' : 'renewsAt']: periodEnd(running) },
            credits: {
              includedMicros: used + left,
              usedMicros: used,
              remainingMicros: left,
              out: left <= 0,
              lastingMicros: lastingIn(tables, wallet, periodEnd(running)),
            },
            resetsAt: periodEnd(running),
          }
        : used + left > 0 && {
            credit: left / MICROS,
            creditGrant: (used + left) / MICROS,
            bought: tables.ledger.in(wallet).some(({ kind }) => BOUGHT.includes(kind)),
          }),
      verify: isNew,
      offers: offersBeside(running?.plan),
      paused: pausesBots,
      buying: !!running,
      autoTopUp: running ? topUpOf(call, wallet) : null,
      managing: runningFor(call, me._id).length > 0,
      ...splits(tables, uses),
    };
  },

  checkout: ({ plan }, call) => openOrder(call, { kind: 'plan', plan }),

  buyCredits: ({ amountMicros: micros }, call) =>
    openOrder(call, { kind: 'credits', wallet: personWallet(call.me._id), micros }),

  setAutoTopUp: (settings, call) => setTopUp(call, personWallet(call.me._id), settings),

  portal(_, call) {
    if (call.me.guest) throw new Refusal(403, 'NEEDS_CLAIM', 'Create an account to pay.');
    return { url: openPortal(call, call.me._id) };
  },
};

/**
 * Sums the credits that outlive `at`. One without an `until` never runs out, so it is given `at +
 * 1` and passes the filter; one that ends exactly at `at` doesn't count.
 */
const lastingIn = ({ ledger }: Tables, wallet: string, at: number): number =>
  sumOf(ledger.creditsIn(wallet).filter(({ from: { until = at + 1 } }) => until > at));

/** Where it went. Quantities are made of what was charged, so that the client comes to the same sums. */
function splits(tables: Tables, uses: readonly Use[]) {
  /** By project or bot, and then by model. */
  const charged = new Map<string, Map<string | undefined, { ai: number; sandbox: number }>>();
  // Keyed by `bot_id`, which for uses with hosting is looked up below among the published apps.
  const hosted = new Map<string, number>();
  const total = { ai: 0, sandbox: 0, hosting: 0, visits: 0 };
  for (const { bot_id, project_id, model, ai, sandbox, hosting, visits = 0 } of uses) {
    total.ai += ai;
    total.sandbox += sandbox;
    total.hosting += hosting;
    total.visits += visits;
    if (hosting) hosted.set(bot_id, (hosted.get(bot_id) ?? 0) + hosting);
    // A use with hosting alone is in the totals and in `hosted` already, and would only add an
    // empty line to the breakdown.
    if (!ai && !sandbox) continue;
    // A project's bots are counted together under the project; other bots stand for themselves.
    const source = project_id ?? bot_id;
    const models = charged.get(source) ?? new Map();
    charged.set(source, models);
    // `line` is the object held in the map, so adding to it is enough. The model may be undefined
    // and then has a line of its own.
    const line = models.get(model);
    if (line) {
      line.ai += ai;
      line.sandbox += sandbox;
    } else models.set(model, { ai, sandbox });
  }
  // Gives a list of one or none, so that a meter that cost nothing vanishes when spread.
  const meter = (name: string, quantity: number, costMicros: number) =>
    costMicros ? [{ meter: name, quantity, costMicros }] : [];
  // Dividing the charge by the price gives the quantity: 1_100 micros of `ai` are 100 neurons,
  // which the client multiplies back to 1_100.
  return {
    names: Object.fromEntries([...charged.keys()].flatMap((id) => nameOf(tables, id))),
    breakdown: [...charged].flatMap(([source, models]) =>
      [...models].map(([model, { ai, sandbox }]) => ({
        source,
        model,
        aiNeurons: ai / NEURON,
        sandboxSeconds: sandbox / SANDBOX_SECOND,
      })),
    ),
    meters: [
      ...meter('aiNeurons', total.ai / NEURON, total.ai),
      ...meter('sandboxSeconds', total.sandbox / SANDBOX_SECOND, total.sandbox),
      ...meter('hostedRequests', total.visits, total.hosting),
    ],
    hosted: {
      projects: [...hosted].map(([projectId, costMicros]) => ({
        projectId,
        slug: tables.publishedApps.get(projectId)?.slug ?? 'An app that is gone',
        costMicros,
      })),
    },
  };
}

/** Bots that are gone have no name any more. */
function nameOf({ channels, bots }: Tables, id: string): [string, PlanStatus['names'][string]][] {
  // An id may be a channel's or a bot's, so both are tried. An empty list leaves the id out of
  // `names`.
  const project = channels.get(id);
  if (project) return [[id, { kind: 'project', name: project.name }]];
  const bot = bots.get(id);
  return bot?.room ? [[id, { kind: 'bot', name: bot.name }]] : [];
}
