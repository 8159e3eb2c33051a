/*
 * Plays 3,000 random moves of six people in one server and checks after each that its seats and
 * automatic top-up are charged only to somebody who may end them. The seed is fixed, so each run
 * repeats the same moves. Moves act through `run` and `buy` or change the tables directly, and
 * `passToNextBill` moves the clock to compare what was announced with what is booked. They share
 * one ledger and one set of tables, so each move starts from what the earlier ones left.
 */
import { expect, test } from 'vitest';
import { bookUse } from '#backend/local/billing/book-use.ts';
import { personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { bookOrder, findOrder } from '#backend/local/billing/orders.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import type { PlanStatus, SeatQuote, Wallet } from '#backend/records/billing.ts';

const DOLLAR = 1_000_000;
const DAY_MS = 24 * 3_600_000;
const TOP_UP = {
  enabled: true,
  thresholdMicros: 5 * DOLLAR,
  amountMicros: 20 * DOLLAR,
  monthlyLimitMicros: 60 * DOLLAR,
};

test('while people change their roles at random, nobody pays for what they can’t end, and nobody is stuck', async () => {
  const { inside, clock, join, tables } = await insideBackend({
    now: () => Date.parse('2027-01-31T12:00:00Z'),
  });
  const { ledger, accounts, servers, subscriptions } = tables;
  let seed = 11;
  // The product stays below 2^53, so the remainder is exact. From 11 the first seed is 530,981,
  // and random(6) gives 5: person-5 creates the server.
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const people = Array.from({ length: 6 }, (_, index) => join(`person-${index}`).id);
  const one = (of = people) => of[random(of.length)] ?? '';

  function run<Answer>(id: string, name: string, input?: object): Answer {
    const me = accounts.get(id);
    if (!me) throw new Error('Nobody');
    return inside.records.together(() => inside.run(me, name, input) as Answer);
  }
  // Pays at once for what the procedure opens. An answer without a url needs no payment; otherwise
  // the last part of the url is the code that finds the order.
  function buy(id: string, name: string, input: object) {
    const { url } = run<{ url?: string }>(id, name, input);
    if (!url) return;
    const { id: orderId, order } = findOrder(inside, url.slice(url.lastIndexOf('/') + 1));
    if (order) bookOrder(inside, orderId, order);
  }

  const { serverId } = run<{ serverId: string }>(one(), 'servers.create', { name: 'Ours' });
  const walletId = serverWallet(serverId);
  // Read afresh at each call, since the moves change the owner, the members and the kind.
  const server = () => {
    const found = servers.get(serverId);
    if (!found) throw new Error('No server');
    return found;
  };
  const owner = () => server().owner_id;
  const roleOf = (id: string) => server().members.find(({ person_id }) => person_id === id);
  /** As the rules say it, and nothing else. */
  const decides = (id: string) =>
    id === owner() ||
    (server().kind === 'business' && !!roleOf(id)?.roles.includes('billing_admin'));
  const about = (memberId: string) => ({ serverId, memberId });
  // Asked as the owner, because whoever doesn't control the wallet gets no top-up settings or seat
  // figures.
  const wallet = () => run<Wallet>(owner(), 'wallet.status', { walletId });

  const steps: ((id: string) => void)[] = [
    (id) => {
      const before = owner();
      run(before, 'servers.offerOwnership', about(id));
      run(id, 'servers.answerOwnership', { serverId, accept: true });
      expect(owner()).toBe(id);
    },
    (id) => run(id, 'members.remove', about(id)),
    (id) => run(owner(), 'members.ban', { ...about(id), reason: '' }),
    (id) => {
      run(owner(), 'members.unban', about(id));
      run(id, 'invites.join', { code: run(owner(), 'invites.create', { serverId }) });
    },
    (id) =>
      run(owner(), 'members.setRole', { ...about(id), role: 'billing_admin', on: !!random(2) }),
    (id) => run(owner(), 'members.setRole', { ...about(id), role: 'admin', on: !!random(2) }),
    (id) => buy(id, 'seats.checkout', { serverId, plan: 'business' }),
    (id) => {
      // The quote and the gift draw their members separately. That works because a quote depends
      // on the server's seats, not on the member.
      const { charge } = run<SeatQuote>(id, 'seats.quote', about(one()));
      run(id, 'seats.give', { ...about(one()), quoted: charge?.seats ?? null });
    },
    (id) => run(id, 'seats.take', about(one())),
    (id) => buy(id, 'wallet.setAutoTopUp', { walletId, ...TOP_UP, enabled: !!random(3) }),
    (id) => buy(id, 'plan.checkout', { plan: random(2) ? 'plus' : 'pro' }),
    (id) => {
      const mine = subscriptions.get(personWallet(id));
      if (mine) subscriptions.patch(personWallet(id), { ends: !mine.ends });
    },
    () => {
      const use = { bot_id: 'bot', turns: 1, tokens: 9, sandbox: 0, hosting: 0 };
      inside.records.together(() =>
        bookUse(inside, `use-${ledger.size}`, {
          ...use,
          wallet: walletId,
          ai: random(30) * DOLLAR,
        }),
      );
    },
  ];

  let compared = 0;
  /** Lets the time come at which something is booked next, and looks whether that is what was said. */
  function passToNextBill(id: string) {
    // Both answers are taken before the clock moves: they are the promise that the bookings are
    // compared with.
    const shared = wallet();
    const own = run<PlanStatus>(id, 'plan.status');
    const running = subscriptions.get(walletId);
    const due = [own.renewsAt, own.resetsAt, running && nextMonth(running)].filter((at) => !!at);
    // Goes to the earliest date known, but at most 40 days on, so time passes even where nothing
    // is due.
    clock.now = Math.min(...(due as number[]), clock.now + 40 * DAY_MS);
    const before = ledger.size;
    catchUp(inside);
    const booked = [...ledger.values()].slice(before);
    const bill = booked.find(({ kind }) => kind === 'seats');
    if (running && nextMonth(running) === clock.now) {
      compared++;
      // Seats that end now must bring no bill and leave no subscription. Otherwise the bill is 20
      // dollars of credit for each announced seat: 60,000,000 micros for 3.
      const isEnding = shared.seatsEndAt === clock.now;
      expect(bill?.lines[0]?.micros).toBe(isEnding ? undefined : (shared.seats ?? 0) * 20 * DOLLAR);
      expect(subscriptions.has(walletId)).toBe(!isEnding);
    }
    // One's own plan may reset without a payment; an entry is expected only if it renews at the
    // same moment.
    if (own.resetsAt === clock.now) {
      const plan = booked.find(({ kind, by_id }) => kind === 'plan' && by_id === id);
      expect(!!plan).toBe(own.renewsAt === clock.now);
    }
  }
  // Sets the day to 1 first, or January 31 plus one month would run over into March. The day is
  // then cut to the month's last: January 31 gives February 28 with 1 month and March 31 with 2,
  // as it counts from began_at each time.
  const nextMonth = ({ began_at, months }: { began_at: number; months: number }) => {
    const [first, then] = [new Date(began_at), new Date(began_at)];
    then.setUTCMonth(first.getUTCMonth() + months, 1);
    const last = new Date(Date.UTC(then.getUTCFullYear(), then.getUTCMonth() + 1, 0)).getUTCDate();
    return then.setUTCDate(Math.min(first.getUTCDate(), last));
  };

  const done = new Map<number, number>();
  for (let round = 0; round < 3_000; round++) {
    const before = ledger.size;
    const what = random(steps.length + 1);
    const id = random(2) ? one() : owner();
    try {
      if (what === steps.length) passToNextBill(id);
      else steps[what]?.(id);
      done.set(what, (done.get(what) ?? 0) + 1);
    } catch (failure) {
      // A refusal is a normal outcome and only leaves the move uncounted. A failed expectation
      // inside a move is no Refusal, so it still fails the test.
      if (!(failure instanceof Refusal)) throw failure;
    }
    // Asking for the status also catches up on what is due, so entries booked by that are checked
    // below as well.
    const { autoTopUp, seatsEndAt } = wallet();

    // Nobody is booked who couldn't end it.
    for (const { kind, by_id, lines } of [...ledger.values()].slice(before)) {
      const isShared = lines.some((line) => line.wallet === walletId);
      if (isShared && (kind === 'seats' || kind === 'topUp')) expect(decides(by_id)).toBe(true);
    }
    const payer = subscriptions.get(walletId)?.by_id;
    const card = tables.wallets.get(walletId)?.top_up?.by_id;
    if (payer && !seatsEndAt) expect(decides(payer)).toBe(true);
    if (autoTopUp?.enabled) expect(decides(card ?? '')).toBe(true);
    // Whoever owns the server can pay for its seats, unless somebody does.
    if (!payer || seatsEndAt) {
      // The order is only opened, not booked, so this check starts no seats.
      expect(run(owner(), 'seats.checkout', { serverId, plan: 'business' })).toHaveProperty('url');
    }
  }
  // All of it happened often, or this has shown nothing.
  expect(compared).toBeGreaterThan(10);
  for (let what = 0; what <= steps.length; what++)
    expect(done.get(what), `${what}`).toBeGreaterThan(10);
}, 120_000);
