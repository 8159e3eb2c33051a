/*
 * Checks the ledger of credits: dates and shares first, then a long random run whose balances must
 * equal the sum of their lines, then single paths through payments, plans, moves, debts, top-ups
 * and wallets that end. People act through their own calls, a payment is completed by posting to
 * the page it leads to, and use is mostly booked directly. The steps of a test build on each
 * other, since they share one backend and its ledger, so an expected balance contains everything
 * booked before it.
 */
import { expect, test } from 'vitest';
import { bookUse } from '#backend/local/billing/book-use.ts';
import { botWallet, personWallet, serverWallet } from '#backend/local/billing/credits.ts';
import { catchUp } from '#backend/local/billing/due.ts';
import type { Ledger } from '#backend/local/billing/ledger.ts';
import { monthsAfter, shareOf } from '#backend/local/billing/months.ts';
import { BOT } from '#backend/local/community/people.ts';
import { removeServer } from '#backend/local/servers/removal.ts';
import { askBot } from '#backend/local/testing/ask-bot.ts';
import { insideBackend } from '#backend/local/testing/inside-backend.ts';
import type { Payment } from '#backend/records/billing.ts';

/**
 * Amounts are whole millionths of a dollar, so that sums stay exact.
 */
const DOLLAR = 1_000_000;
const DAY_MS = 24 * 3_600_000;
const iso = (at: number) => new Date(at).toISOString().slice(0, 10);

/** Presses the button of the page that a payment leads to. */
async function pay({ url = '' }: Payment) {
  // The redirect isn't followed, so that the 303 itself can be checked.
  const answer = await fetch(url, { method: 'POST', redirect: 'manual' });
  return { status: answer.status, text: await answer.text() };
}

/** What the lines say, added up without anything that the ledger keeps beside them. */
const sumIn = (ledger: Ledger, wallet: string) =>
  [...ledger.values()]
    .flatMap(({ lines }) => lines)
    .reduce((sum, line) => (line.wallet === wallet ? sum + line.micros : sum), 0);

/**
 * The cost lies in `ai` alone, so `micros` is all that the wallet is asked for.
 */
const useOf = (wallet: string, asker_id: string, micros: number) => ({
  wallet,
  bot_id: 'bot',
  asker_id,
  turns: 1,
  tokens: 10,
  ai: micros,
  sandbox: 0,
  hosting: 0,
});

// A day that the later month doesn't have becomes its last one. Two months after January 31 is
// March 31, not 28: the day comes from the start and isn't carried through February.
test.each([
  ['2026-01-31', 1, '2026-02-28'],
  ['2026-01-31', 2, '2026-03-31'],
  ['2028-01-31', 1, '2028-02-29'],
  ['2028-02-29', 12, '2029-02-28'],
  ['2026-11-30', 3, '2027-02-28'],
])('%s and %i months is %s', (from, months, to) => {
  expect(iso(monthsAfter(Date.parse(from), months))).toBe(to);
});

test('a share is exact where numbers are not', () => {
  const month = 31 * DAY_MS;
  // 20,000,000 times the 2,678,400,000 milliseconds of this month is about 5.4e16, more than the
  // 9.0e15 up to which numbers hold every integer. The exact share is 19,999,999.99, which rounds
  // up to the whole.
  expect(shareOf(20 * DOLLAR, month - 1, month)).toBe(20 * DOLLAR);
  expect(shareOf(20 * DOLLAR, 1, month)).toBe(0);
  expect(shareOf(20 * DOLLAR, month / 3, month)).toBe(6_666_667);
});

test('of 5,000 random bookings over two years, every balance is the sum of its lines', async () => {
  const { inside, clock, join, tables } = await insideBackend({
    now: () => Date.parse('2027-12-31T23:30:00Z'),
  });
  const { ledger, accounts } = tables;
  // The fixed seed gives the same draws in each run, so that a failure can be repeated. Products
  // stay near 1e14 at most, where numbers are still exact.
  let seed = 7;
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return seed % below;
  };
  const people = Array.from({ length: 20 }, (_, index) => join(`person-${index}`).id);
  const one = () => people[random(people.length)] ?? '';
  const as = (id: string, name: string, input: unknown) => {
    const me = accounts.get(id);
    if (!me) throw new Error('Nobody');
    return inside.run(me, name, input);
  };
  // Books an order without posting to its page: the last piece of the address leads to it. An
  // order that isn't found is passed over.
  const book = async (id: string, name: string, input: unknown) => {
    const { url = '' } = as(id, name, input) as Payment;
    const { bookOrder, findOrder } = await import('#backend/local/billing/orders.ts');
    const { id: orderId, order } = findOrder(inside, url.slice(url.lastIndexOf('/') + 1));
    if (order) bookOrder(inside, orderId, order);
  };
  const owner = people[0] ?? '';
  const { serverId } = as(owner, 'servers.create', { name: 'Ours' }) as { serverId: string };
  const code = as(owner, 'invites.create', { serverId });
  for (const id of people.slice(1)) as(id, 'invites.join', { code });
  const shared = serverWallet(serverId);
  const wallets = [shared, ...people.map(personWallet)];

  for (const id of people) as(id, 'plan.status', undefined);
  // On these days each step tries to buy a plan, so that plans begin at the end of a month, where
  // the next one can be shorter.
  const purchases = ['2028-01-31', '2028-02-29'];
  for (let index = 0; index < 5_000; index++) {
    // A step is shorter than seven hours, and three and a half on average, so 5,000 of them take
    // about 729 days.
    clock.now += random(2 * 2 * 3_600_000 * 1.75);
    const id = one();
    const isPurchaseDay = purchases.includes(iso(clock.now));
    // Of 40 draws, 0 buys a plan, 1 buys credits, 2 moves some to the server, and the others book
    // a use: 3 to 19 on the server's wallet, 20 to 39 on the person's own.
    const what = isPurchaseDay ? 0 : random(40);
    try {
      if (what === 0) await book(id, 'plan.checkout', { plan: random(2) ? 'plus' : 'pro' });
      else if (what === 1) await book(id, 'plan.buyCredits', { amountMicros: 40 * DOLLAR });
      else if (what === 2) {
        as(id, 'wallet.move', { walletId: shared, amountMicros: 20 * DOLLAR, id: `${index}` });
      } else {
        // Credits whose time is over have to be gone before the use draws on the wallet.
        catchUp(inside);
        const wallet = what < 20 ? shared : personWallet(id);
        inside.records.together(() =>
          bookUse(inside, `use-${index}`, useOf(wallet, id, random(900_000))),
        );
      }
    } catch (failure) {
      // Refused: no plan runs, the same one does, or there is too little to move.
      expect(failure).toMatchObject({ status: 409 });
    }
    if (index % 50 === 0) catchUp(inside);
    // Adding up all lines takes longer as the ledger grows. So each hundredth step does it for all
    // wallets, and the steps between look only at the shared wallet and that of whoever acted.
    for (const wallet of index % 100 ? [shared, personWallet(id)] : wallets) {
      const balance = ledger.balance(wallet);
      if (index % 100 === 0) expect(balance).toBe(sumIn(ledger, wallet));
      expect(Number.isInteger(balance)).toBe(true);
      // A server's wallet may owe, so it is left out here.
      if (wallet !== shared) expect(balance).toBeGreaterThanOrEqual(0);
    }
  }
  // These dates compare as text in order of time, and June 1, 2029 is already greater than
  // "2029-06".
  expect(iso(clock.now) > '2029-06').toBe(true);
  // Each kind has to occur, or the run would pass without having tried that way of booking.
  expect(new Set([...ledger.values()].map(({ kind }) => kind))).toEqual(
    new Set(['starter', 'bought', 'plan', 'moved', 'use', 'ended']),
  );
  // Nothing of credits whose time is over is left anywhere.
  catchUp(inside);
  expect(ledger.endedBy(clock.now)).toEqual([]);
  const status = as(owner, 'plan.status', undefined) as { resetsAt?: number };
  if (status.resetsAt) expect(status.resetsAt).toBeGreaterThan(clock.now);
}, 120_000);

test('a payment is booked once, however often its button is pressed, and only while it holds', async () => {
  const { tables, join, clock, fillDisk } = await insideBackend();
  const ann = join('ann');
  const wallet = personWallet(ann.id);
  const balance = () => tables.ledger.balance(wallet);
  const checkout = await ann.rpc.plan.checkout({ plan: 'plus' });
  const shown = await (await fetch(checkout.url ?? '')).text();
  expect(shown).toContain('Nothing is charged');
  expect(await ann.rpc.plan.status()).toMatchObject({ subscribed: false, buying: false });

  // A press that comes from another site's page is refused, and the balance below shows that it
  // added nothing.
  const foreign = await fetch(checkout.url ?? '', {
    method: 'POST',
    headers: { origin: 'http://evil.example' },
  });
  expect(foreign.status).toBe(403);
  // With a full disk the payment fails as a whole: the balance stays at the first 2 dollars, and
  // the same page can be paid afterwards.
  fillDisk(true);
  expect(await pay(checkout)).toMatchObject({ status: 507, text: /disk is full/ });
  fillDisk(false);
  expect(balance()).toBe(2 * DOLLAR);
  // All three presses are answered alike, but the 20 dollars of the plan come once: 2 + 20 = 22.
  const presses = await Promise.all([pay(checkout), pay(checkout), pay(checkout)]);
  expect(presses.map(({ status }) => status)).toEqual([303, 303, 303]);
  expect(balance()).toBe(22 * DOLLAR);

  const [late, twice] = [
    await ann.rpc.plan.buyCredits({ amountMicros: 20 * DOLLAR }),
    await ann.rpc.plan.checkout({ plan: 'pro' }),
  ];
  // Two orders for the same plan are open at once. Paying the first makes the second one fail, as
  // the plan runs by then.
  const again = await ann.rpc.plan.checkout({ plan: 'pro' });
  expect((await pay(twice)).status).toBe(303);
  expect(await pay(again)).toMatchObject({ status: 409, text: /runs already/ });
  // After two days the page of the unpaid order is gone. Its 20 dollars are missing from the
  // balance, which is 22 and the 100 of Pro.
  clock.now += 2 * DAY_MS;
  expect((await pay(late)).status).toBe(404);
  expect(balance()).toBe(122 * DOLLAR);

  // A guest is turned away at the checkout already, before there is a page to pay on.
  tables.accounts.patch(ann.id, { guest: true });
  await expect(ann.rpc.plan.checkout({ plan: 'plus' })).rejects.toMatchObject({
    code: 'NEEDS_CLAIM',
  });
});

test('a plan that was ended goes on to the end of its month, and its credits with it', async () => {
  // A month from January 31 ends on February 28, which the dates below rely on.
  const { join, clock } = await insideBackend({ now: () => Date.parse('2027-01-31T12:00:00Z') });
  const ann = join('ann');
  await pay(await ann.rpc.plan.checkout({ plan: 'plus' }));
  await pay(await ann.rpc.plan.buyCredits({ amountMicros: 20 * DOLLAR }));
  const { url = '' } = await ann.rpc.plan.portal({});
  expect(await (await fetch(url)).text()).toContain('Renews on February 28, 2027');
  const stranger = await join('ben').rpc.plan.portal({});
  // The form names Ann's wallet whichever page it is sent to. Sent to Ben's page, it must leave
  // her plan as it was.
  const end = (page: string) =>
    fetch(page, {
      method: 'POST',
      body: new URLSearchParams({ wallet: personWallet(ann.id), ends: 'yes' }),
    });
  await end(stranger.url ?? '');
  expect(await ann.rpc.plan.status()).toMatchObject({ renewsAt: Date.parse('2027-02-28T12:00Z') });
  expect(await (await end(url)).text()).toContain('Ends on February 28, 2027');
  expect(await ann.rpc.plan.status()).toMatchObject({
    subscribed: true,
    endsAt: Date.parse('2027-02-28T12:00Z'),
  });
  // At the very moment the month is over, the plan is too. Its 20 dollars go, while the 2 given at
  // first and the 20 bought stay.
  clock.now = Date.parse('2027-02-28T12:00:00Z');
  expect(await ann.rpc.plan.status()).toMatchObject({
    subscribed: false,
    // What was bought stays, and isn't called a gift.
    ...{ credit: 22, creditGrant: 22, bought: true },
  });
});

test('whoever has a plan gets to another one where they manage it, and reads what stays', async () => {
  const { join } = await insideBackend();
  const ann = join('ann');
  await pay(await ann.rpc.plan.checkout({ plan: 'plus' }));
  await pay(await ann.rpc.plan.buyCredits({ amountMicros: 100 * DOLLAR }));
  const { url = '' } = await ann.rpc.plan.portal({});
  expect(await (await fetch(url)).text()).toContain('Change to Pro');
  const body = new URLSearchParams({ wallet: personWallet(ann.id), plan: 'pro' });
  // Here the redirect is followed, so `order.url` is the page of the new order. Until that is
  // paid, the old plan goes on.
  const order = await fetch(url, { method: 'POST', body });
  expect(await order.text()).toContain('$100 a month');
  expect((await ann.rpc.plan.status()).plan).toBe('plus');
  await pay({ url: order.url });
  // 2 given, 100 bought, 20 of Plus and 100 of Pro make 222 dollars. The first two outlast the
  // month, which makes 102.
  const { plan, credits } = await ann.rpc.plan.status();
  // Of the two plans' credits, none outlives its month; those that were bought and given do.
  expect([plan, credits]).toEqual([
    'pro',
    expect.objectContaining({ remainingMicros: 222 * DOLLAR, lastingMicros: 102 * DOLLAR }),
  ]);
});

test('a move happens once, gives what ends first, and comes back when the server goes', async () => {
  const { tables, join, inside, clock } = await insideBackend();
  const [ann, ben] = [join('ann'), join('ben')];
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  await ben.rpc.invites.join({ code: await ann.rpc.invites.create({ serverId }) });
  const walletId = serverWallet(serverId);
  const move = (id: string) => ben.rpc.wallet.move({ walletId, amountMicros: 40 * DOLLAR, id });
  await ben.rpc.plan.status();
  // Ben has the 2 dollars given at first, but these weren't bought and can't be moved.
  await expect(move('a')).rejects.toThrow('You have $0.00 of bought credits');
  await pay(await ben.rpc.plan.checkout({ plan: 'plus' }));
  // The clock goes on between the two purchases, so that their credits can end at different times.
  for (const _ of [1, 2]) {
    await pay(await ben.rpc.plan.buyCredits({ amountMicros: 40 * DOLLAR }));
    clock.now += DAY_MS;
  }
  // The same id moves 40 dollars once. Ben had 2 + 20 + 40 + 40 = 102 and keeps 62.
  for (const _ of [1, 2, 3]) await move('a');
  const own = () => tables.ledger.balance(personWallet(ben.id));
  expect([own(), tables.ledger.balance(walletId)]).toEqual([62 * DOLLAR, 40 * DOLLAR]);
  expect(await ann.rpc.wallet.status({ walletId })).toMatchObject({
    balanceMicros: 40 * DOLLAR,
    controls: true,
    adds: [{ byName: 'ben', how: 'moved', micros: 40 * DOLLAR }],
  });

  // The use takes 15 of the 40 dollars, and the removal gives the other 25 back to Ben, who had
  // bought them: 62 + 25 = 87.
  inside.records.together(() => {
    bookUse(inside, 'one', useOf(walletId, ann.id, 15 * DOLLAR));
    removeServer(inside, serverId);
  });
  expect([own(), tables.ledger.balance(walletId)]).toEqual([87 * DOLLAR, 0]);
  await expect(ann.rpc.wallet.status({ walletId })).rejects.toMatchObject({ status: 404 });
});

test('a wallet that owes is settled by what comes next, and a person never owes', async () => {
  const { tables, join, inside } = await insideBackend();
  const ann = join('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const walletId = serverWallet(serverId);
  const buy = async () => pay(await ann.rpc.wallet.buy({ walletId, amountMicros: 20 * DOLLAR }));
  await buy();
  // A use of 23 dollars finds 20, so the server owes 3. The next 20 settle that first, and 17 are
  // left.
  inside.records.together(() => bookUse(inside, 'one', useOf(walletId, ann.id, 23 * DOLLAR)));
  expect(tables.ledger.balance(walletId)).toBe(-3 * DOLLAR);
  await buy();
  expect(tables.ledger.balance(walletId)).toBe(17 * DOLLAR);
  expect(tables.ledger.owedBy(walletId)).toBe(0);

  await ann.rpc.plan.status();
  // From 2 dollars, the first use leaves 0.30, less than a fifth of the whole, so credits are low.
  // The second empties the wallet and is charged only what was there. The third finds nothing to
  // take, and so reports nothing.
  const crossed = inside.records.together(() => [
    bookUse(inside, 'two', useOf(personWallet(ann.id), ann.id, 1_700_000)),
    bookUse(inside, 'three', useOf(personWallet(ann.id), ann.id, 5 * DOLLAR)),
    bookUse(inside, 'four', useOf(personWallet(ann.id), ann.id, 5 * DOLLAR)),
  ]);
  expect(crossed).toEqual([
    { payer: ann.id, low: true },
    { payer: ann.id, credits: true },
    undefined,
  ]);
  expect(await ann.rpc.plan.status()).toMatchObject({ credit: 0, creditGrant: 2 });
});

test('auto top-up begins with its first payment, and keeps to its monthly limit', async () => {
  const { tables, join, inside } = await insideBackend();
  const ann = join('ann');
  const { serverId } = await ann.rpc.servers.create({ name: 'Ours' });
  const walletId = serverWallet(serverId);
  const settings = {
    enabled: true,
    thresholdMicros: 5 * DOLLAR,
    amountMicros: 20 * DOLLAR,
    monthlyLimitMicros: 50 * DOLLAR,
  };
  const set = (more = {}) => ann.rpc.wallet.setAutoTopUp({ walletId, ...settings, ...more });
  // The settings don't hold before the first payment is made, so none show until then.
  const first = await set();
  expect((await ann.rpc.wallet.status({ walletId })).autoTopUp).toBeNull();
  await pay(first);
  expect(await ann.rpc.wallet.status({ walletId })).toMatchObject({
    balanceMicros: 20 * DOLLAR,
    autoTopUp: { enabled: true, chargedThisMonthMicros: 20 * DOLLAR },
  });
  const use = (id: string) =>
    inside.records.together(() => bookUse(inside, id, useOf(walletId, ann.id, 18 * DOLLAR)));
  // The first use leaves 2 dollars, below the threshold of 5, so 20 are added. The second brings
  // 22 down to 4, but with 40 charged this month, another 20 would pass the limit of 50.
  for (const id of ['one', 'two']) use(id);
  expect(tables.ledger.balance(walletId)).toBe(4 * DOLLAR);
  await set({ enabled: false });
  // The card is known by now.
  expect(await set({ monthlyLimitMicros: 80 * DOLLAR })).toEqual({});
  // Under the limit of 80 there is room for another 20: 4 + 20 - 18 = 6, which is above the
  // threshold again.
  use('three');
  expect(tables.ledger.balance(walletId)).toBe(6 * DOLLAR);
});

test('a bot’s own wallet pays before the server’s, and goes back however the bot goes', async () => {
  const { tables, join, channel, inside } = await insideBackend();
  const ann = join('ann');
  const bot = tables.bots.find(({ name }) => name === BOT.name);
  const walletId = botWallet(bot?.id ?? '');
  await pay(await ann.rpc.wallet.buy({ walletId, amountMicros: 20 * DOLLAR }));
  expect(await ann.rpc.wallet.status({ walletId })).toMatchObject({
    kind: 'bot',
    name: BOT.name,
    controls: false,
    buying: true,
  });
  // Whoever pays into a bot's wallet doesn't control it by that, so Ann can't set limits there.
  await expect(
    ann.rpc.wallet.setLimit({ walletId, subject: `user:${ann.id}`, monthlyLimitMicros: 0 }),
  ).rejects.toMatchObject({ status: 403 });

  const { messageId, end } = await askBot(ann, channel('workshop'));
  end();
  // The booking may come some time after the reply's end, so the ledger is asked until the entry
  // is there.
  await expect.poll(() => tables.ledger.get(`${messageId}/1`)?.use?.wallet).toBe(walletId);
  const left = tables.ledger.balance(walletId);
  expect(left).toBeLessThan(20 * DOLLAR);
  // The bot goes with its server, and its wallet must be emptied on this way too.
  inside.records.together(() => removeServer(inside, bot?.room ?? ''));
  expect(tables.ledger.balance(walletId)).toBe(0);
  // This is exactly what was left because nothing had come into Ann's own wallet before.
  expect(tables.ledger.balance(personWallet(ann.id))).toBe(left);
});
