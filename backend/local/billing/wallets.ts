/*
 * Answers what people see of a shared wallet and lets them add credits, move their own into it,
 * and set its top-up and limits. Each procedure gets the wallet through `requireWallet`, which
 * also checks the right it names. `status` gathers its answer from the helpers below, which leave
 * out what the person may not see. Balances come from the ledger, while limits and top-up settings
 * sit together in the wallet's row, so a write to one has to carry the other along.
 */
import { drawing, passing, personWallet, sumOf } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { costOf, type Entry, type Use, usesSince } from '#backend/local/billing/ledger.ts';
import { monthStart } from '#backend/local/billing/months.ts';
import { openOrder } from '#backend/local/billing/orders.ts';
import { paidUntil } from '#backend/local/billing/periods.ts';
import { isSeatPlan, MICROS } from '#backend/local/billing/plans.ts';
import { setTopUp, topUpOf } from '#backend/local/billing/top-up.ts';
import { type OpenWallet, requireWallet } from '#backend/local/billing/wallet-rights.ts';
import { authorName } from '#backend/local/people/people.ts';
import { billedSeats } from '#backend/local/servers/count-seats.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf, seesChannel } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Wallet, WalletAdd } from '#backend/records/billing.ts';

/** What came in by somebody's own doing. */
const ADDED: readonly Entry['kind'][] = ['bought', 'topUp', 'moved', 'seats'];
/** Credits that are one's own to give: not those that were given. */
const BOUGHT: readonly Entry['kind'][] = ['bought', 'topUp', 'seats'];
const MOST_SHOWN = 200;

export const walletProcedures: Router<'wallet'> = {
  status({ walletId }, call) {
    const { tables, now } = call;
    catchUp(call);
    const wallet = requireWallet(call, walletId);
    const { id, kind, name, business, buying, controls } = wallet;
    // Collected once and handed to the helpers, so the totals, the people and the budgets all
    // count the same uses of this month.
    const uses = [...usesSince(tables.ledger, id, monthStart(now()))].filter(
      (use) => use.wallet === id,
    );
    return {
      kind,
      name,
      balanceMicros: tables.ledger.balance(id),
      pendingMicros: 0,
      business,
      buying,
      controls,
      editLimits: controls,
      autoTopUp: controls ? topUpOf(call, id) : null,
      ...(controls && nextBill(call, wallet)),
      adds: addsTo(call, id),
      use: usedByPeople(call, uses, controls),
      // Whoever sees only their own use would read that of the others from it.
      ...(controls && { usedMicros: sum(uses) }),
      limits: limitsOf(call, wallet),
      ...(kind === 'server' && { budgets: budgetsOf(call, wallet, uses) }),
    };
  },

  buy({ walletId, amountMicros: micros }, call) {
    const { id } = requireWallet(call, walletId, 'buying');
    return openOrder(call, { kind: 'credits', wallet: id, micros });
  },

  // Moves all of the amount or nothing: the ledger is written only once enough has been found.
  move({ walletId, amountMicros, id: key }, call) {
    const { me, tables, now } = call;
    const { ledger } = tables;
    // The key comes from the caller, so a repeated call finds the first entry and moves nothing
    // more. With the person's id in front, equal keys of two people don't clash.
    const id = `moved/${me._id}/${key}`;
    // Its answer was lost.
    if (ledger.has(id)) return {};
    const wallet = requireWallet(call, walletId, 'buying');
    // What is due is booked first, so that the draw sees the credits that are really left.
    catchUp(call);
    const taken = drawing(ledger, personWallet(me._id), amountMicros, ({ kind }) =>
      BOUGHT.includes(kind),
    );
    // Drawn lines are negative, hence the sign. If 12.5 of 20 dollars are found, the refusal names
    // $12.50.
    const there = -sumOf(taken);
    if (there < amountMicros) {
      const dollars = (there / MICROS).toFixed(2);
      throw new Refusal(409, 'TOO_LITTLE', `You have $${dollars} of bought credits to move.`);
    }
    const lines = passing(ledger, taken, wallet.id);
    ledger.set(id, { id, at: now(), kind: 'moved', by_id: me._id, lines });
    return {};
  },

  setAutoTopUp({ walletId, ...settings }, call) {
    const wallet = requireWallet(call, walletId, 'controls');
    return setTopUp(call, wallet.id, settings);
  },

  // A missing limit is stored as null, which means no bound but keeps the person listed. The
  // spread keeps the other limits, and below it the top-up settings.
  setLimit({ walletId, subject, monthlyLimitMicros = null }, call) {
    const wallet = requireWallet(call, walletId, 'controls');
    requireSubject(call, wallet, subject);
    const held = call.tables.wallets.get(wallet.id);
    const limits = { ...held?.limits, [subject]: monthlyLimitMicros };
    call.tables.wallets.set(wallet.id, { ...held, limits });
  },
};

function nextBill({ me, tables }: Call, { id, server }: OpenWallet): Partial<Wallet> {
  const running = tables.subscriptions.get(id);
  // Only the seats of a server have a next bill to show; without them the spread in `status` adds
  // nothing.
  if (!running || !server || !isSeatPlan(running.plan)) return {};
  return {
    seats: billedSeats(server),
    plan: running.plan,
    ...(running.ends && { seatsEndAt: paidUntil(running) }),
    ...(running.by_id !== me._id && { seatsPayer: authorName(tables, running.by_id) }),
  };
}

const sum = (uses: readonly Use[]) => uses.reduce((total, use) => total + costOf(use), 0);

/**
 * Takes the last 200 additions and turns them round, newest first. Only this wallet's lines are
 * summed, since a move also has lines for the wallet it came from.
 */
function addsTo({ tables }: Call, wallet: string): WalletAdd[] {
  return tables.ledger
    .in(wallet)
    .filter(({ kind }) => ADDED.includes(kind))
    .slice(-MOST_SHOWN)
    .reverse()
    .map(({ id, kind, at, by_id, lines }) => ({
      id,
      byName: authorName(tables, by_id),
      how: kind === 'moved' ? 'moved' : 'bought',
      at,
      micros: sumOf(lines.filter((line) => line.wallet === wallet)),
    }));
}

/**
 * Uses without an asker are skipped, so these figures can add up to less than `usedMicros`.
 * Without `all`, people find only their own use.
 */
function usedByPeople({ me, tables }: Call, uses: readonly Use[], all: boolean): Wallet['use'] {
  const used = new Map<string, number>();
  for (const use of uses) {
    const { asker_id: id } = use;
    if (id && (all || id === me._id)) used.set(id, (used.get(id) ?? 0) + costOf(use));
  }
  return [...used]
    .map(([id, usedMicros]) => ({ id, name: authorName(tables, id), usedMicros }))
    .sort((a, b) => b.usedMicros - a.usedMicros);
}

/**
 * Limits of projects are left out here and shown as budgets. A null limit gives an entry without
 * an amount, and whoever doesn't control the wallet sees just their own.
 */
function limitsOf({ me, tables }: Call, { id, controls }: OpenWallet): Wallet['limits'] {
  return Object.entries(tables.wallets.get(id)?.limits ?? {}).flatMap(([subject, limit]) => {
    const personId = /^user:(.+)$/s.exec(subject)?.[1];
    if (!personId || !(controls || personId === me._id)) return [];
    const name = authorName(tables, personId);
    return [{ subject, name, ...(limit !== null && { monthlyLimitMicros: limit }) }];
  });
}

/** Of the projects that the person can see. */
function budgetsOf({ me, tables }: Call, wallet: OpenWallet, uses: readonly Use[]) {
  const limits = tables.wallets.get(wallet.id)?.limits ?? {};
  return tables.channels
    .filter(
      (channel) =>
        channel.bot_project &&
        // The server's own cards, which belong to no project.
        !channel.bot_cards &&
        channel.server_id === wallet.server?._id &&
        seesChannel(tables, channel, me._id),
    )
    .map(({ _id, name }) => {
      // Turns null into undefined, so that no limit and an unbounded one both show no budget. A
      // budget of 0 is still shown.
      const budget = limits[`project:${_id}`] ?? undefined;
      return {
        id: _id,
        name,
        usedMicros: sum(uses.filter(({ project_id }) => project_id === _id)),
        ...(budget !== undefined && { budgetMicros: budget }),
      };
    });
}

/** Whoever could use the wallet or is listed there: somebody may have left since. */
function requireSubject({ tables, me }: Call, wallet: OpenWallet, subject: string) {
  // A subject of another form leaves `kind` undefined, passes both checks by and ends as a member
  // not found.
  const [, kind, id = ''] = /^(user|project):(.+)$/s.exec(subject) ?? [];
  if (kind === 'user') {
    const isKnown = wallet.server ? memberOf(wallet.server, id) : tables.accounts.has(id);
    // Past use or an existing limit is enough, so the limit of somebody who has left can still be
    // changed.
    const hasUsed = tables.ledger.in(wallet.id).some(({ use }) => use?.asker_id === id);
    const hasLimit = subject in (tables.wallets.get(wallet.id)?.limits ?? {});
    if (isKnown || hasUsed || hasLimit) return;
  }
  const channel = kind === 'project' ? tables.channels.get(id) : undefined;
  const isHere = channel?.bot_project && channel.server_id === wallet.server?._id;
  // Projects can be limited only in a server's wallet, and only those that the person sees there.
  if (wallet.kind === 'server' && isHere && seesChannel(tables, channel, me._id)) return;
  throw notFound(kind === 'project' ? 'project' : 'member');
}
