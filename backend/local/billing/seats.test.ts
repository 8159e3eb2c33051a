/*
 * Follows one server through the whole life of its seats: bought by the owner, asked for and
 * given, taken back, renewed, ended, bought again for a year and ended for good. The stages build
 * on each other, so their order and the clock's steps matter. `detail` looks at the server as ben,
 * whose right to ask bots shows whether a seat counts, while `balance` reads the server's wallet
 * in dollars.
 */
import { expect, test } from 'vitest';
import { serverWallet } from '#backend/local/billing/credits.ts';
import { monthsAfter } from '#backend/local/billing/months.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';

const DOLLAR = 1_000_000;
const DAY_MS = 24 * 3_600_000;
const start = Date.parse('2027-01-01T00:00:00Z');

test('seats are paid for, asked for, given, taken back, end, and are paid for again', async () => {
  const { tables, join, clock } = await insideBackend({ now: () => start });
  const [ann, ben, cleo] = [join('ann'), join('ben'), join('cleo')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const code = await ann.rpc.invites.create({ serverId });
  for (const { rpc } of [ben, cleo]) await rpc.invites.join({ code });
  const wallet = serverWallet(serverId);
  const balance = () => tables.ledger.balance(wallet) / DOLLAR;
  const detail = async () => {
    const found = await ben.rpc.servers.get({ serverId });
    if (!found) throw new Error('No server');
    return { ...found, mine: found.members.find(({ id }) => id === ben.id) };
  };
  // Posts to the payment page as a browser would. The redirect isn't followed, so the 303 itself
  // can be checked.
  const pay = async (plan: 'business' | 'business-yearly' = 'business') => {
    const { url = '' } = await ann.rpc.seats.checkout({ serverId, plan });
    return (await fetch(url, { method: 'POST', redirect: 'manual' })).status;
  };

  await expect(ben.rpc.seats.checkout({ serverId, plan: 'business' })).rejects.toMatchObject({
    status: 403,
  });
  expect((await detail()).can).toContain('can_ask_bots');
  expect(await pay()).toBe(303);
  expect(await detail()).toMatchObject({
    server: { kind: 'business', visibility: 'private' },
    seats: { held: 1, paid: 1, chatOnly: 2, chatOnlyCap: 5 },
  });
  expect((await detail()).can).not.toContain('can_ask_bots');
  expect(balance()).toBe(20);

  const about = { serverId, memberId: ben.id };
  await ben.rpc.seats.ask({ serverId });
  await ann.rpc.seats.decline(about);
  expect((await detail()).mine).toMatchObject({ seatAsked: null, seatAnswer: { ok: false } });
  await ben.rpc.seats.ask({ serverId });
  // Half of January's 31 days, so the second seat brings 10 of its 20 dollars of credit and the
  // balance goes from 20 to 30.
  clock.now = start + 15.5 * DAY_MS;
  expect(await ann.rpc.seats.quote(about)).toEqual({ charge: { seats: 2, priceCents: 3_000 } });
  await expect(ann.rpc.seats.give(about)).rejects.toMatchObject({ code: 'QUOTE_CHANGED' });
  // The second call finds the seat already given and returns early; the balance below would show
  // 40 if it were booked twice.
  for (const _ of [1, 2]) await ann.rpc.seats.give({ ...about, quoted: 2 });
  expect(await detail()).toMatchObject({
    mine: { seat: true, seatAsked: null },
    seats: { held: 2, paid: 2 },
  });
  expect((await detail()).can).toContain('can_ask_bots');
  // Half a month of the second one.
  expect(balance()).toBe(30);

  await ann.rpc.seats.take(about);
  expect((await detail()).can).not.toContain('can_ask_bots');
  // Taking ben's seat leaves 1 held of 2 paid, so cleo's would cost nothing.
  expect(await ann.rpc.seats.quote({ serverId, memberId: cleo.id })).toEqual({ charge: null });
  // The renewal counts held seats, not paid ones: 1 seat adds 20 dollars to the 30.
  clock.now = monthsAfter(start, 1);
  expect(await ann.rpc.wallet.status({ walletId: wallet })).toMatchObject({
    seats: 1,
    plan: 'business',
    balanceMicros: 50 * DOLLAR,
  });

  tables.subscriptions.patch(wallet, { ends: true });
  clock.now = monthsAfter(start, 2);
  await ann.rpc.plan.status();
  const { server, can } = await detail();
  expect(server).toMatchObject({ kind: 'business', kind_ends_at: clock.now + 30 * DAY_MS });
  expect(can).not.toContain('can_ask_bots');
  // The server is still a business, but with an end date set its seats can't be managed.
  await expect(ann.rpc.seats.quote(about)).rejects.toMatchObject({ status: 403 });
  expect(await pay('business-yearly')).toBe(303);
  expect(await detail()).toMatchObject({ server: { kind_ends_at: null }, seats: { held: 1 } });
  await expect(pay()).rejects.toMatchObject({ status: 409 });

  tables.subscriptions.patch(wallet, { ends: true });
  // The year began at month 2 and runs to month 14, so at month 13 nothing has ended yet. The next
  // step goes 31 days past its end, beyond the 30 days of grace.
  clock.now = monthsAfter(start, 13);
  await ann.rpc.plan.status();
  expect((await detail()).server.kind_ends_at).toBeNull();
  clock.now = monthsAfter(start, 14) + 31 * DAY_MS;
  await ann.rpc.plan.status();
  expect(await detail()).toMatchObject({ server: { kind: 'community' }, seats: null });
  expect((await detail()).can).toContain('can_ask_bots');
});
