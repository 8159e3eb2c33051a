/**
 * What happens by time alone: credits end, plans and seats are renewed or end.
 *
 * Whoever reads or changes a balance calls `catchUp` first, so that all is booked in its order, also
 * after the program was off for a year.
 */
import { topUpAll } from '#backend/local/billing/book-top-ups.ts';
import { addCredits, serverWallet } from '#backend/local/billing/credits.ts';
import { endLostPayments } from '#backend/local/billing/lost-rights.ts';
import { monthsAfter } from '#backend/local/billing/months.ts';
import { paidUntil, periodEnd } from '#backend/local/billing/periods.ts';
import {
  BOUGHT_MONTHS,
  isSeatPlan,
  MICROS,
  planOf,
  SEAT_CREDITS,
} from '#backend/local/billing/plans.ts';
import type { Subscription } from '#backend/local/billing/tables.ts';
import { billedSeats } from '#backend/local/servers/count-seats.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { ServerRow } from '#backend/local/storage/rows.ts';

const DAY_MS = 24 * 3_600_000;
/** How long a business server stays one without seats. */
const GRACE_MS = 30 * DAY_MS;

/**
 * Works in rounds. Each round lists what is due, runs only what shares the earliest moment, then
 * lists again, since a renewal can bring credits that have themselves ended by now. After a year
 * off, a monthly plan thus gets its renewals one by one, each dated at its own month's end. The
 * loop stops because every run removes its cause: a rest becomes zero, a period moves on, or
 * `kind_ends_at` is cleared.
 */
export function catchUp(backend: Backend) {
  const { tables, records, now } = backend;
  const until = now();
  // Comes before any renewal, because it sets `ends` on subscriptions whose payer lost the right,
  // and `renew` reads that to stop instead of booking another month on them.
  records.together(() => endLostPayments(backend));
  for (;;) {
    // The order counts within one moment: plan credits end exactly when their month does, so their
    // rest is booked out before the renewal adds new ones.
    const due = [
      ...tables.ledger.endedBy(until).map((rest) => ({
        at: rest.from.until ?? until,
        run: () => endCredits(backend, rest),
      })),
      ...[...tables.subscriptions].map(([wallet, subscription]) => ({
        at: periodEnd(subscription),
        run: () => renew(backend, wallet, subscription),
      })),
      ...tables.servers
        .filter(({ kind_ends_at }) => kind_ends_at)
        .map((server) => ({ at: server.kind_ends_at ?? 0, run: () => endKind(backend, server) })),
    ].filter(({ at }) => at <= until);
    if (!due.length) break;
    const first = Math.min(...due.map(({ at }) => at));
    records.together(() => {
      for (const { at, run } of due) if (at === first) run();
    });
  }
  // Needs the balances as they are after all endings and renewals, so it waits until nothing is
  // due.
  topUpAll(backend);
}

type Rest = ReturnType<Backend['tables']['ledger']['endedBy']>[number];

function endCredits({ tables }: Backend, { wallet, credit, micros, from }: Rest) {
  // One credit can lie in several wallets, and each rest is ended by itself, so the id names both.
  const id = `ended/${credit}/${wallet}`;
  // The opposite amount brings the rest to zero. The ledger then drops it, and `endedBy` doesn't
  // return it again.
  const lines = [{ wallet, credit, micros: -micros }];
  tables.ledger.set(id, { id, at: from.until ?? 0, kind: 'ended', by_id: from.by_id, lines });
}

function renew(backend: Backend, wallet: string, subscription: Subscription) {
  const { subscriptions } = backend.tables;
  const at = periodEnd(subscription);
  // A period is one month, but seats can be paid for a year. `ends` and free seats therefore wait
  // for the month's end that is also the end of the paid time; the months before it just add
  // credits.
  const isInvoiced = at === paidUntil(subscription);
  if (isInvoiced && subscription.ends) {
    subscriptions.delete(wallet);
    if (isSeatPlan(subscription.plan)) endSeats(backend, wallet, at);
    return;
  }
  // Must precede `addMonth`, which multiplies the credits by `seats_paid`.
  if (isInvoiced && isSeatPlan(subscription.plan)) dropFreeSeats(backend, wallet);
  const next = { ...subscription, months: subscription.months + 1 };
  subscriptions.set(wallet, next);
  addMonth(backend, wallet, next, `${wallet}/${next.began_at}/${next.months}`, at);
}

/** Adds the credits of the month that has just begun. */
export function addMonth(
  backend: Backend,
  wallet: string,
  subscription: Subscription,
  id: string,
  at: number,
) {
  const { plan, by_id } = subscription;
  // Only a server's wallet finds a server here, and that decides between seat and plan credits.
  // Plan credits last until the end of the subscription's current period, so `months` must be
  // counted up before the call, or they would end as they begin.
  const server = seatServer(backend, wallet);
  addCredits(backend, {
    id,
    at,
    wallet,
    by_id,
    ...(server
      ? {
          kind: 'seats',
          micros: SEAT_CREDITS * (server.seats_paid ?? 0),
          until: monthsAfter(at, BOUGHT_MONTHS),
        }
      : {
          kind: 'plan',
          micros: MICROS * (planOf(plan)?.dollars ?? 0),
          until: periodEnd(subscription),
        }),
  });
}

const seatServer = ({ tables }: Backend, wallet: string): ServerRow | undefined =>
  tables.servers.find(({ _id }) => serverWallet(_id) === wallet);

function dropFreeSeats(backend: Backend, wallet: string) {
  const server = seatServer(backend, wallet);
  if (!server) return;
  const billed = billedSeats(server);
  if (server.seats_paid === billed) return;
  backend.tables.servers.patch(server._id, { seats_paid: billed });
  backend.hub.fire(`members:server:${server._id}`);
}

/** Bots and building are paused from then on. */
function endSeats(backend: Backend, wallet: string, at: number) {
  const server = seatServer(backend, wallet);
  if (!server) return;
  // The server stays a business one for now: `catchUp` finds `kind_ends_at` and calls `endKind` 30
  // days after the seats ended.
  backend.tables.servers.patch(server._id, {
    kind_ends_at: at + GRACE_MS,
    seats_paid: 0,
    members: server.members.map(({ seat: _, seat_asked: __, ...member }) => member),
  });
  tellRights(backend, server);
}

function endKind(backend: Backend, server: ServerRow) {
  // Clearing `kind_ends_at` also takes the server off the list in `catchUp`, which would otherwise
  // find it due again in every round.
  backend.tables.servers.patch(server._id, {
    kind: 'community',
    kind_ends_at: null,
    seats_paid: undefined,
    // Only business servers can change them.
    email_domains: [],
  });
  tellRights(backend, server);
}
