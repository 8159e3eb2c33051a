/** Who may build and ask bots in a business server. */
import { addCredits, serverWallet } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import { monthsAfter, shareOf } from '#backend/local/billing/months.ts';
import { openOrder } from '#backend/local/billing/orders.ts';
import { periodEnd, periodStart } from '#backend/local/billing/periods.ts';
import { BOUGHT_MONTHS, isSeatPlan, SEAT_CREDITS, SEATS } from '#backend/local/billing/plans.ts';
import { controlsWallet, isBillingAdmin } from '#backend/local/billing/wallet-rights.ts';
import { tellRights } from '#backend/local/servers/tell-rights.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, Refusal } from '#backend/local/shared/refusal.ts';
import { memberOf, requireServer } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { Member, ServerRow } from '#backend/local/storage/rows.ts';
import type { SeatQuote } from '#backend/records/billing.ts';

/**
 * Quoting, giving, taking and declining go through `requireManaged`, which needs seats that run.
 * `checkout` checks rights itself, since it must also work before there are seats or after they
 * ended, and `ask` is open to each member.
 */
export const seatProcedures: Router<'seats'> = {
  checkout({ serverId, plan }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    // In a community only the owner passes, because the billing role counts in business servers
    // alone.
    if (!isBillingAdmin(server, call.me._id)) throw forbidden();
    return openOrder(call, { kind: 'seats', server_id: serverId, plan });
  },

  quote({ serverId, memberId }, call) {
    const server = requireManaged(call, serverId);
    requireMember(server, memberId);
    return quoteFor(call, server);
  },

  give({ serverId, memberId, quoted = null }, call) {
    const server = requireManaged(call, serverId);
    // Its answer was lost, or somebody else was faster.
    if (requireMember(server, memberId).seat) return;
    // Worked out again at the moment of giving, so that nobody is charged for a seat they weren't
    // told of. Somebody quoted null for a free seat is refused if it is gone and the charge is now
    // for a third seat.
    const { charge } = quoteFor(call, server);
    // A free seat costs nothing, whatever was quoted.
    if (charge && charge.seats !== quoted) {
      throw new Refusal(409, 'QUOTE_CHANGED', 'Somebody else got the free seat. Try again.');
    }
    // The seat is paid for before it is given. `setMember` reads the members from the table again,
    // so both changes to the row stand.
    if (charge) addSeat(call, server, charge.seats);
    setMember(call, serverId, memberId, {
      seat: true,
      seat_asked: undefined,
      seat_answer: { ok: true, at: call.now() },
    });
    tellRights(call, server);
  },

  // The number of paid seats stays as it is, so the seat is free to give to somebody else without
  // a charge.
  take({ serverId, memberId }, call) {
    const server = requireManaged(call, serverId);
    requireMember(server, memberId);
    setMember(call, serverId, memberId, { seat: false });
    tellRights(call, server);
  },

  ask({ serverId }, call) {
    const server = requireServer(call.tables, call.me, serverId);
    const member = requireMember(server, call.me._id);
    if (server.kind !== 'business') throw forbidden('Only business servers have seats.');
    // Asking again keeps the time of the first request.
    if (member.seat || member.seat_asked) return;
    setMember(call, serverId, call.me._id, { seat_asked: call.now() });
    call.hub.fire(`members:server:${serverId}`);
  },

  decline({ serverId, memberId }, call) {
    const member = requireMember(requireManaged(call, serverId), memberId);
    // Without an open request nothing is written, so an earlier answer isn't overwritten.
    if (!member.seat_asked) return;
    const seat_answer = { ok: false, at: call.now() };
    setMember(call, serverId, memberId, { seat_asked: undefined, seat_answer });
    call.hub.fire(`members:server:${serverId}`);
  },
};

/** A business server with seats that run, for who decides about them. */
function requireManaged(call: Call, serverId: string): ServerRow {
  // Comes before the server is read, since what was due may have ended its seats; the checks below
  // would otherwise judge an outdated row.
  catchUp(call);
  const server = requireServer(call.tables, call.me, serverId);
  const runs = server.kind === 'business' && server.kind_ends_at === null;
  if (!runs || !isBillingAdmin(server, call.me._id)) throw forbidden();
  return server;
}

function requireMember(server: ServerRow, id: string): Member {
  const member = memberOf(server, id);
  if (!member) throw notFound('member');
  return member;
}

/**
 * Rewrites the whole list with one member changed. An unknown id changes nobody, and a field given
 * as undefined clears the old value.
 */
function setMember({ tables }: Call, serverId: string, id: string, fields: Partial<Member>) {
  const members = tables.servers.get(serverId)?.members ?? [];
  tables.servers.patch(serverId, {
    members: members.map((member) => (member.person_id === id ? { ...member, ...fields } : member)),
  });
}

/**
 * Charges nothing while fewer seats are held than paid: 1 of 2 gives null, 2 of 2 gives a charge
 * for 3 seats in all.
 */
function quoteFor({ tables }: Call, { _id, members, seats_paid = 0 }: ServerRow): SeatQuote {
  if (members.filter(({ seat }) => seat).length < seats_paid) return { charge: null };
  const wallet = serverWallet(_id);
  const running = tables.subscriptions.get(wallet);
  // A new seat goes on the card of whoever pays for the others, so it is refused once that person
  // can't end the payments any more.
  if (running && !controlsWallet(tables, wallet, running.by_id)) {
    throw new Refusal(
      409,
      'NOBODY_PAYS',
      'Go on with the seats first: nobody pays for more of them.',
    );
  }
  const plan = running?.plan ?? '';
  // Without a running seat plan this is false, which spreads to nothing, and the charge carries no
  // price.
  const price = isSeatPlan(plan) && { priceCents: SEATS[plan].dollars * 100 };
  return { charge: { seats: seats_paid + 1, ...price } };
}

/** Its credits are for what is left of the month. */
function addSeat(call: Call, { _id }: ServerRow, count: number) {
  const { tables, now } = call;
  const wallet = serverWallet(_id);
  const running = tables.subscriptions.get(wallet);
  // `count` is the new total, not an increase. It is kept even where no subscription runs; only
  // the credits are skipped then.
  tables.servers.patch(_id, { seats_paid: count });
  if (!running) return;
  const [from, to] = [periodStart(running), periodEnd(running)];
  // With half of the month left, the share is half of SEAT_CREDITS.
  addCredits(call, {
    id: `seat/${crypto.randomUUID()}`,
    kind: 'seats',
    // Whoever gives the seat, it is paid for with the same card as the others.
    by_id: running.by_id,
    wallet,
    micros: shareOf(SEAT_CREDITS, to - now(), to - from),
    until: monthsAfter(now(), BOUGHT_MONTHS),
  });
}
