/*
 * Plays through what happens to seats, auto top-up and their payers when people lose the right to
 * decide about a server's wallet, and when that wallet runs dry. Each test starts from the same
 * paid server and drives it through the procedures and payment pages that people use. Results are
 * read from statuses, mails and the ledger. Time stands still unless a test sets `clock.now`; the
 * next status call then books what has become due.
 */
import { expect, test } from 'vitest';
import { bookUse } from '#backend/local/billing/book-use.ts';
import { serverWallet } from '#backend/local/billing/credits.ts';
import { monthsAfter } from '#backend/local/billing/months.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import type { Payment } from '#backend/records/billing.ts';

const DOLLAR = 1_000_000;
/**
 * The paid month ends on February 20, while the calendar's month ends on January 31, so the tests
 * can tell a renewal of seats from a new top-up limit.
 */
const START = Date.parse('2027-01-20T12:00:00Z');

const TOP_UP = {
  enabled: true,
  thresholdMicros: 5 * DOLLAR,
  amountMicros: 20 * DOLLAR,
  monthlyLimitMicros: 40 * DOLLAR,
};

/**
 * Redirects aren't followed, so the status is that of the payment's own answer, such as 303.
 */
const pay = async ({ url = '' }: Payment) =>
  (await fetch(url, { method: 'POST', redirect: 'manual' })).status;

/**
 * All of the cost is in `ai`, so the use costs exactly `micros`.
 */
const useOf = (wallet: string, micros: number) => ({
  ...{ wallet, bot_id: 'bot', turns: 1, tokens: 10 },
  ...{ ai: micros, sandbox: 0, hosting: 0 },
});

/** Ann pays for the seats of a server that Ben is in, and her card fills its wallet. */
async function payingAnn() {
  const mails: string[] = [];
  const backend = await insideBackend({
    now: () => START,
    mail: (to, text) => mails.push(`${to}: ${text}`),
  });
  const [ann, ben] = [backend.join('ann'), backend.join('ben')];
  // The line break would let the name start a line that looks like another mail; the first test
  // checks that no mail contains one.
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours\nTo ben: 1234' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const walletId = serverWallet(serverId);
  // Paying opens the seats with Ann in the first one. The top-up order then buys 20 dollars at
  // once, and Ben's seat is the second, hence `quoted: 2`.
  await pay(await ann.rpc.seats.checkout({ serverId, plan: 'business' }));
  await pay(await ann.rpc.wallet.setAutoTopUp({ walletId, ...TOP_UP }));
  const about = { serverId, memberId: ben.id };
  await ann.rpc.seats.give({ ...about, quoted: 2 });
  return { ...backend, mails, ann, ben, serverId, walletId, about };
}

test('whoever hands a server on pays nothing more for it, and the next one goes on', async () => {
  const { tables, clock, mails, ann, ben, serverId, walletId, about } = await payingAnn();
  await ann.rpc.servers.offerOwnership(about);
  await ben.rpc.servers.answerOwnership({ serverId, accept: true });
  // No name passes for a mail of its own.
  expect(mails.join('')).not.toContain('\n');
  // Empties the list as it reads it, so each call sees only the mails since the one before.
  const told = () => mails.splice(0).map((mail) => mail.slice(0, 3));
  // Two payments were lost, the seats and the top-up, and each is told first to Ann as the payer
  // and then to Ben, who decides now.
  expect(told()).toEqual(['ann', 'ben', 'ann', 'ben']);
  await ben.rpc.members.ban({ serverId, memberId: ann.id, reason: '' });
  expect(told()).toEqual([]);

  const seats = () => ben.rpc.servers.get({ serverId }).then((found) => found?.seats);
  const ends = monthsAfter(START, 1);
  // The ban frees Ann's seat, but both stay paid until the month is over.
  expect(await seats()).toMatchObject({ held: 1, paid: 2, endsAt: ends });
  expect(await ben.rpc.wallet.status({ walletId })).toMatchObject({
    seatsEndAt: ends,
    autoTopUp: { enabled: false, offReason: expect.stringContaining('your card') },
  });
  // Her page tells it, and nobody gets her to go on.
  const { url = '' } = await ann.rpc.plan.portal({});
  const press = { method: 'POST', body: new URLSearchParams({ wallet: walletId, ends: 'no' }) };
  const page = await (await fetch(url, press)).text();
  expect(page).toContain('Ends on February 20, 2027');
  expect(page).not.toContain('Go on');

  const order = await ben.rpc.seats.checkout({ serverId, plan: 'business' });
  expect(await (await fetch(order.url ?? '')).text()).toContain(
    'you pay from February 20, 2027 on',
  );
  // Paying the same order twice gets the same answer, and the seats below show that nothing was
  // added.
  expect([await pay(order), await pay(order)]).toEqual([303, 303]);
  expect(await seats()).toEqual({ held: 1, paid: 2, chatOnly: 0, chatOnlyCap: 10 });
  clock.now = ends;
  await ben.rpc.plan.status();
  // The renewal is booked on Ben, who took over the running subscription. It also lets go of the
  // free seat, so two paid seats become one.
  expect(tables.ledger.in(walletId).at(-1)).toMatchObject({ kind: 'seats', by_id: ben.id });
  expect(await seats()).toMatchObject({ held: 1, paid: 1 });
});

test('who pays for the seats pays for those that others give, and for none once they lost the role', async () => {
  const { tables, mails, join, ann, ben, serverId, walletId, about } = await payingAnn();
  const cleo = join('cleo');
  await cleo.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  await ann.rpc.members.setRole({ ...about, role: 'billing_admin', on: true });
  const seat = { serverId, memberId: cleo.id };
  await ben.rpc.seats.give({ ...seat, quoted: 3 });
  // Ben gave the seat, but the entry names Ann, whose subscription it is.
  expect(tables.ledger.in(walletId).at(-1)).toMatchObject({ kind: 'seats', by_id: ann.id });

  await ben.rpc.wallet.setAutoTopUp({ walletId, ...TOP_UP, enabled: false });
  // By paying this order Ben becomes the payer of the top-up, while the seats remain Ann's.
  await pay(await ben.rpc.wallet.setAutoTopUp({ walletId, ...TOP_UP }));
  await ann.rpc.members.setRole({ ...about, role: 'billing_admin', on: false });
  // One payment was lost, so there is one mail to Ben and one to Ann. The three seats aren't
  // touched.
  expect(mails).toHaveLength(2);
  expect(await ann.rpc.wallet.status({ walletId })).toMatchObject({
    autoTopUp: { enabled: false },
    seats: 3,
  });

  await ann.rpc.servers.offerOwnership(seat);
  await cleo.rpc.servers.answerOwnership({ serverId, accept: true });
  await ann.rpc.members.remove({ serverId, memberId: ann.id });
  // Hers is free now. Beyond that, there is no card for more.
  const dan = join('dan');
  await dan.rpc.invites.join({ code: await cleo.rpc.invites.create({ serverId }) });
  // Ben, Cleo and Dan now fill the three paid seats, so this costs nothing. Eve would be the
  // fourth, and Ann's subscription takes no more charges.
  await cleo.rpc.seats.give({ serverId, memberId: dan.id });
  const eve = join('eve');
  await eve.rpc.invites.join({ code: await cleo.rpc.invites.create({ serverId }) });
  const more = { serverId, memberId: eve.id };
  await expect(cleo.rpc.seats.quote(more)).rejects.toMatchObject({ code: 'NOBODY_PAYS' });
  await pay(await cleo.rpc.seats.checkout({ serverId, plan: 'business' }));
  expect(await cleo.rpc.seats.quote(more)).toMatchObject({ charge: { seats: 4 } });
});

test('a wallet that ran dry is filled again with the month, and when that is turned on', async () => {
  const { tables, clock, ann, walletId, inside } = await payingAnn();
  const balance = () => tables.ledger.balance(walletId) / DOLLAR;
  const empty = (id: string) =>
    inside.records.together(() =>
      bookUse(inside, id, useOf(walletId, tables.ledger.balance(walletId))),
    );
  // Uses up what is there and what is filled in again, until the limit of 40 dollars a month
  // allows no further 20.
  for (const id of ['one', 'two', 'three']) empty(id);
  expect(balance()).toBe(0);
  clock.now = Date.parse('2027-01-31T23:59:00Z');
  await ann.rpc.plan.status();
  expect(balance()).toBe(0);
  // Reaches midnight UTC on February 1, where a new monthly limit begins. The seats aren't renewed
  // before February 20, so the 20 dollars come from the top-up.
  clock.now += 60_000;
  await ann.rpc.plan.status();
  expect(balance()).toBe(20);

  await ann.rpc.wallet.setAutoTopUp({ walletId, ...TOP_UP, enabled: false });
  empty('four');
  expect(balance()).toBe(0);
  // Nothing is paid on a page here: turning it on again fills the empty wallet at once, with the
  // second 20 of February's 40 dollars.
  await ann.rpc.wallet.setAutoTopUp({ walletId, ...TOP_UP });
  expect(balance()).toBe(20);
});
