/** What people are about to pay for, on a page of the backend's own: nothing is booked before. */
import { randomBytes } from 'node:crypto';
import { hashOf } from '#backend/local/account/sessions.ts';
import { buy, personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { addMonth, catchUp } from '#backend/local/billing/due.ts';
import { sayDay } from '#backend/local/billing/months.ts';
import { paidUntil } from '#backend/local/billing/periods.ts';
import { isSeatPlan, MICROS, planOf, priceOf, SEATS } from '#backend/local/billing/plans.ts';
import type { Order, Subscription } from '#backend/local/billing/tables.ts';
import { isBillingAdmin, openWallet, tellSeats } from '#backend/local/billing/wallet-rights.ts';
import { billedSeats } from '#backend/local/servers/count-seats.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Payment, SeatPlan } from '#backend/records/billing.ts';

const DAY_MS = 24 * 3_600_000;

/** Answers the address of the page on which it is paid. */
export function openOrder(call: Call, wanted: Order['for']): Payment {
  const { me, tables, now, address } = call;
  if (me.guest) throw new Refusal(403, 'NEEDS_CLAIM', 'Create an account to pay.');
  // Books what is due first, so that the check doesn't see a subscription that has ended by now.
  catchUp(call);
  checkOrder(call, me, wanted);
  for (const [id, { at }] of tables.orders) if (isLate(call, at)) tables.orders.delete(id);
  // Only the hash is stored. The code itself is in the address alone, and `findOrder` hashes it
  // again to look the order up.
  const code = randomBytes(16).toString('hex');
  tables.orders.set(hashOf(code), { by_id: me._id, at: now(), for: wanted });
  return { url: `${address()}/pay/${code}` };
}

const isLate = ({ now }: Backend, at: number) => now() - at > DAY_MS;

/**
 * `fulfil` books under this id, so the ledger still knows that an order was paid after the order
 * itself is deleted.
 */
const entryOfOrder = (orderId: string) => `order/${orderId}`;

/** The order that a page's code stands for, unless it is too old. */
export function findOrder(backend: Backend, code: string) {
  const id = hashOf(code);
  const order = backend.tables.orders.get(id);
  // Tells a paid order from one that is too old or unknown, as `order` can be missing in all of
  // these cases.
  const isBooked = backend.tables.ledger.has(entryOfOrder(id));
  return { id, isBooked, order: order && !isLate(backend, order.at) ? order : undefined };
}

/** In words, with what it would cost. */
export function sayOrder({ tables }: Backend, { for: wanted, by_id }: Order): [string, string] {
  const dollars = (micros: number) => `$${micros / MICROS}`;
  if (wanted.kind === 'plan') {
    const plan = planOf(wanted.plan);
    return [`The plan ${plan?.name}`, plan ? priceOf(plan) : ''];
  }
  if (wanted.kind === 'seats') {
    // A subscription that is still there means taking over seats that are paid for already. So the
    // text names the day from which the new payer pays, and the price counts for each billed seat.
    // Without one, the order is for the payer's own first seat.
    const running = tables.subscriptions.get(serverWallet(wanted.server_id));
    const server = tables.servers.get(wanted.server_id);
    const name = server?.name ?? 'a server';
    const price = sayPrice(wanted.plan);
    if (!running || !server) return [`One seat in ${name}`, price];
    return [
      `The seats in ${name}, ${billedSeats(server)} by now: you pay from ${sayDay(paidUntil(running))} on`,
      `${price} each`,
    ];
  }
  // Where no wallet with a name is found, the text falls back to the payer's own bots.
  const me = tables.accounts.get(by_id);
  const name = me && openWallet({ tables }, me, wanted.wallet)?.name;
  const where = name ? ` for ${name}` : ' for your own bots';
  if (wanted.kind === 'credits') {
    return [`Credits${where}`, dollars(wanted.micros)];
  }
  // `amount` is paid now and again at each refill. With 20 and 40 dollars it reads "up to $40 a
  // month", and the price is "$20".
  const { amount, monthly_limit: limit } = wanted.settings;
  return [
    `Credits${where}, and the same again whenever they run low, up to ${dollars(limit)} a month`,
    dollars(amount),
  ];
}

/** Books an order, once. Things may have changed since it was made. */
export function bookOrder(backend: Backend, id: string, order: Order) {
  const { tables, records } = backend;
  // An order can be up to a day old, so time is caught up and the order checked again before
  // anything is booked. If the check throws, `fulfil` isn't reached and the order stays.
  catchUp(backend);
  records.together(() => {
    const me = tables.accounts.get(order.by_id);
    if (!me) throw notFound('account');
    checkOrder(backend, me, order.for);
    fulfil(backend, me, order.for, entryOfOrder(id));
    tables.orders.delete(id);
  });
}

/**
 * Returns nothing and throws where the order can't be made. It runs when the order is opened and
 * again when it is booked, so both follow the same rules.
 */
function checkOrder({ tables }: Backend, me: Account, wanted: Order['for']) {
  if (wanted.kind === 'plan') {
    const running = tables.subscriptions.get(personWallet(me._id));
    if (!planOf(wanted.plan)) throw notFound('plan');
    // Another plan passes: `fulfil` then puts it in the place of the running one, with a first
    // month that begins at once.
    if (running?.plan === wanted.plan) throw refuse('That plan runs already.');
    return;
  }
  if (wanted.kind === 'seats') {
    const server = tables.servers.get(wanted.server_id);
    // Whoever may not pay for the server gets the same answer as for one that doesn't exist.
    if (!server || !isBillingAdmin(server, me._id)) throw notFound('server');
    if (server.visibility === 'public') throw refuse('Make the server private first.');
    const running = tables.subscriptions.get(serverWallet(server._id));
    if (running && !running.ends) throw refuse('Its seats are paid for already.');
    // Taking over changes only the payer and `ends`, not the plan, so a different seat plan has to
    // wait until the running one is gone.
    if (running && running.plan !== wanted.plan) {
      throw refuse('They can be paid for in another way once they have ended.');
    }
    return;
  }
  const isOwn = wanted.wallet === personWallet(me._id);
  if (isOwn && !tables.subscriptions.has(wanted.wallet)) {
    throw refuse('Credits can be bought while a plan runs.');
  }
  const wallet = openWallet({ tables }, me, wanted.wallet);
  // A top-up charges again and again, and `endLostPayments` turns it off for a payer who doesn't
  // control the wallet. So it needs that control from the start, while buying credits once needs
  // only `buying`.
  const may = wanted.kind === 'topUp' ? wallet?.controls && wallet.buying : wallet?.buying;
  if (!isOwn && !may) throw notFound('wallet');
}

const refuse = (message: string) => new Refusal(409, 'NOT_NOW', message);

function fulfil(backend: Backend, { _id }: Account, wanted: Order['for'], id: string) {
  const { tables, now } = backend;
  // Starts the count at month 1 and books that month's credits under the order's id. Later months
  // get ids of their own in `renew`.
  const subscribe = (wallet: string, plan: string) => {
    const subscription: Subscription = { plan, by_id: _id, began_at: now(), months: 1 };
    tables.subscriptions.set(wallet, subscription);
    addMonth(backend, wallet, subscription, id, now());
  };
  switch (wanted.kind) {
    case 'plan':
      return subscribe(personWallet(_id), wanted.plan);
    case 'seats': {
      const wallet = serverWallet(wanted.server_id);
      if (tables.subscriptions.has(wallet)) {
        // What was paid for goes on, and the next bill is theirs.
        tables.subscriptions.patch(wallet, { by_id: _id, ends: false });
        // Moves no credits, as the present month is already booked. The entry is there so that
        // `findOrder` sees the order as paid; without lines it belongs to no wallet's entries.
        tables.ledger.set(id, { id, at: now(), kind: 'seats', by_id: _id, lines: [] });
        tellSeats(backend, wallet);
        return;
      }
      // Has to come before `subscribe`: the first month's credits are counted from `seats_paid`,
      // which is set to 1 here.
      openSeats(backend, wanted.server_id, _id);
      return subscribe(wallet, wanted.plan);
    }
    case 'credits':
      return buy(backend, {
        id,
        kind: 'bought',
        by_id: _id,
        wallet: wanted.wallet,
        micros: wanted.micros,
      });
    case 'topUp': {
      const { wallet, settings } = wanted;
      // Keeps whatever else is stored for the wallet. `by_id` makes the buyer the one whose right
      // `endLostPayments` checks from now on.
      tables.wallets.set(wallet, {
        ...tables.wallets.get(wallet),
        top_up: { ...settings, by_id: _id },
      });
      buy(backend, { id, kind: 'topUp', by_id: _id, wallet, micros: settings.amount });
    }
  }
}

/** The first seat is whoever's who pays. */
function openSeats(backend: Backend, serverId: string, payerId: string) {
  const { tables, now } = backend;
  const server = tables.servers.get(serverId);
  if (!server) return;
  // Clearing `kind_ends_at` matters for a server whose earlier seats ended less than 30 days ago:
  // otherwise `catchUp` would still turn it into a community server. Nobody but the payer starts
  // with a seat, which matches the one that is paid.
  tables.servers.patch(serverId, {
    kind: 'business',
    kind_ends_at: null,
    seats_paid: 1,
    members: server.members.map((member) =>
      member.person_id === payerId
        ? { ...member, seat: true, seat_asked: undefined, seat_answer: { ok: true, at: now() } }
        : { ...member, seat: false },
    ),
  });
  tellRights(backend, server);
}

/** What somebody pays for, as it goes on. */
export const runningFor = ({ tables }: Backend, personId: string) =>
  [...tables.subscriptions].filter(([, { by_id }]) => by_id === personId);

export function sayRunning({ tables }: Backend, wallet: string, running: Subscription): string {
  const { plan } = running;
  // Plans are priced by the month as a whole, seats each, by the month or year. The number of
  // seats is what would be billed now, which can be lower than what was paid for.
  if (!isSeatPlan(plan)) return `${planOf(plan)?.name}, $${planOf(plan)?.dollars} a month`;
  const server = tables.servers.find(({ _id }) => serverWallet(_id) === wallet);
  return `Seats in ${server?.name}: ${server && billedSeats(server)}, ${sayPrice(plan)} each`;
}

function sayPrice(plan: SeatPlan): string {
  const { dollars, months } = SEATS[plan];
  return `$${dollars} a ${months === 1 ? 'month' : 'year'}`;
}
