/*
 * Goes through paying as a person does it, from the settings to the payment page and back, for
 * plans, credits, wallets and seats. `watchPayments` catches the pages that would open and pays
 * them on request, then lets the window gain focus, on which the client looks at the state again.
 * Backend faults are switched on between steps to see what a lost or late answer does. Where
 * paying is mere preparation, the tests post to the page themselves and leave the dialogs out.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * Amounts sent to the backend are in millionths of a dollar; the page shows dollars.
 */
const DOLLAR = 1_000_000;
/**
 * Exact, so that "Add credits" or "Upgrade" can't match a longer name.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

const topUp = page.getByRole('switch', { name: 'Auto top-up' });

/** A dialog that fades still takes what is pressed. */
const faded = () =>
  expect.element(button(/^(Continue to payment|Move \$|Turn on$)/)).not.toBeInTheDocument();

/** Payment pages open in a browser: here their button is pressed at once, or not. */
function watchPayments() {
  // Kept to be put back after the test, as the window is shared with the tests that follow.
  const open = window.open;
  const opened: string[] = [];
  window.open = (url) => {
    opened.push(String(url));
    return null;
  };
  onTestFinished(() => {
    window.open = open;
  });
  return {
    opened,
    // Waits for a page to have been opened, empties the list and pays the last one in it. Emptying
    // matters: the next call then waits for a new page instead of paying the old one again. The
    // answer can't be read with `no-cors`, and nothing here needs it.
    async pay() {
      await expect.poll(() => opened).not.toHaveLength(0);
      await fetch(opened.splice(0).at(-1) ?? '', { method: 'POST', mode: 'no-cors' });
      window.dispatchEvent(new Event('focus'));
    },
  };
}

// Covers a lost answer, a late one, giving up the wait and switching top-up on and off, in one go
// because each step builds on the credits before it.
test('a plan is chosen, credits are bought, and topped up from the first payment on', async () => {
  const { backend } = await openWorkspace();
  const { opened, pay } = watchPayments();
  openSettings('plan');
  await expect.element(page.getByText('of starter credit left')).toBeVisible();
  expect(button('Verify email').query()).toBeNull();
  await press(button('Upgrade'));
  await expect.element(page.getByText('$20 a month, not charged here')).toBeVisible();
  // One answer gets lost, so the second press meets a backend that works.
  await backend.misbehave({ to: 'plan.checkout', how: 'drop', times: 1 });
  await press(button('Continue to payment'));
  // It stays, for another try.
  const dialog = page.getByRole('dialog', { name: 'Choose a plan' });
  await expect.element(dialog.getByText(/^Couldn't open the payment page\./)).toBeVisible();
  // Held back until `behave`, which gives time to look at the page while the order is under way.
  await backend.misbehave({ to: 'plan.checkout', how: 'hold' });
  await press(button('Continue to payment'));
  // Nobody orders twice while the answer takes its time.
  await expect.element(button('Upgrade')).toBeDisabled();
  // No address has arrived yet, so there is nothing to open.
  expect(opened).toEqual([]);
  await backend.behave();
  await expect.element(page.getByText('Finish in your browser')).toBeVisible();
  // Still disabled after the answer: the order now waits for its payment.
  await expect.element(button('Upgrade')).toBeDisabled();
  await pay();
  await expect.element(page.getByText("You're on Plus. Thanks for upgrading.")).toBeVisible();
  await faded();
  await expect.element(page.getByText('$22.00', { exact: true })).toBeVisible();

  await press(button('Add credits'));
  await press(page.getByRole('textbox', { name: 'Amount' }));
  // Selects the amount that is already there, so typing replaces it instead of adding to it.
  await pressKeys('Control+A');
  await type('30');
  await press(button('Continue to payment'));
  // Looks at the list without paying, so that the wait can be given up first.
  await expect.poll(() => opened).toHaveLength(1);
  await faded();
  await press(button('Cancel'));
  await expect.element(page.getByText('Finish in your browser')).not.toBeInTheDocument();
  // Giving up stops the waiting, not the order: a page paid afterwards still brings its credits.
  await pay();
  await expect.element(page.getByText('$62.00', { exact: true })).toBeVisible();

  await press(topUp);
  // Stays disabled until there is a monthly limit.
  await expect.element(button('Turn on')).toBeDisabled();
  await press(page.getByRole('textbox', { name: 'Monthly limit' }));
  await pressKeys('Control+A');
  await type('40');
  await press(button('Turn on'));
  // Turning top-up on needs a payment of its own; the switch is checked just after that.
  await pay();
  await expect.element(page.getByText('Auto top-up is on.')).toBeVisible();
  await expect.element(topUp).toBeChecked();
  await faded();
  // Turning it off takes one press, with no dialog and no payment.
  await press(topUp);
  await expect.element(topUp).not.toBeChecked();
});

// The answer is dropped after the request was made, so the page can't know whether the money
// moved, and the person presses again.
test('a move whose answer got lost moves no more when it is tried again', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['boats'] });
  const { pay } = watchPayments();
  const { url = '' } = await rpc.plan.checkout({ plan: 'pro' });
  // Goes through the replaced `window.open`, which puts the address on the list that `pay` takes
  // from.
  window.open(url);
  await pay();
  window.open((await rpc.plan.buyCredits({ amountMicros: 100 * DOLLAR })).url);
  await pay();
  const walletId = `server:${serverId}`;
  openSettings('server-wallet');
  await press(button('Add credits'));
  await press(page.getByRole('radio', { name: 'Move from your bought credits' }));
  await backend.misbehave({ to: 'wallet.move', how: 'drop', times: 1 });
  await press(button('Move $20.00'));
  await expect.element(page.getByText(/^That didn't go through\./)).toBeVisible();
  // The second try has to be recognized as the first one repeated, which needs the dialog to keep
  // its id between the two.
  await press(button('Move $20.00'));
  await faded();
  // Asked of the backend itself: 20 dollars, where two separate moves would have made 40.
  expect(await rpc.wallet.status({ walletId })).toMatchObject({ balanceMicros: 20 * DOLLAR });
  await expect.element(page.getByText('$20.00', { exact: true }).first()).toBeVisible();

  const subject = `user:${(await rpc.users.current()).id}`;
  // Zero is a real limit and shows as $0.00; having none is a different state, reached below with
  // "No limit".
  await rpc.wallet.setLimit({ walletId, subject, monthlyLimitMicros: 0 });
  // The limit was set behind the page's back, so it is made to look again.
  window.dispatchEvent(new Event('focus'));
  await expect.element(page.getByText('· limit $0.00')).toBeVisible();
  await faded();
  await press(button("Set ann's limit"));
  await expect.element(page.getByText(/Past it, the next wallet in line pays/)).toBeVisible();
  await press(button('No limit'));
  await expect.element(page.getByText('· no limit')).toBeVisible();

  await faded();
  // On this settings page the switch belongs to the server's wallet, which goes through the same
  // steps as the person's own.
  await press(topUp);
  await press(page.getByRole('textbox', { name: 'Monthly limit' }));
  await pressKeys('Control+A');
  await type('40');
  await press(button('Turn on'));
  await pay();
  await expect.element(topUp).toBeChecked();
  await faded();
  await press(topUp);
  await expect.element(topUp).not.toBeChecked();
});

// Looks at two places that lead to bots, the suggestions in a channel and an empty project, after
// the person's own seat was taken.
test('who loses their seat is led to no bot any more', async () => {
  const { idOf, serverId, ann } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('general');
  await rpc.bots.command({ channelId, text: '/bot count the boats' });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Regatta', purpose: 'Win' });
  const { url = '' } = await rpc.seats.checkout({ serverId, plan: 'business' });
  // Paid without `watchPayments`, as no dialog is waiting for it.
  await fetch(url, { method: 'POST', mode: 'no-cors' });
  openPlace({ room: serverId, channelId });
  // Matches a button whose name has one word or sign before "Ask"; seen first, so that its absence
  // later means something.
  await expect.element(button(/^\S+ Ask /)).toBeVisible();
  await rpc.seats.take({ serverId, memberId: ann.id });
  await expect.element(button(/^\S+ Ask /)).not.toBeInTheDocument();
  openPlace({ room: serverId, channelId: groupId });
  await expect.element(page.getByText('Threads show up here.')).toBeVisible();
});

// The bot is made while the person may still ask it, and the seat goes afterwards.
test('who has no seat hears why a bot says nothing', async () => {
  const { idOf, serverId } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  await rpc.bots.command({ channelId, text: '/bot count the boats' });
  const [bot] = await rpc.bots.mine();
  const { url = '' } = await rpc.seats.checkout({ serverId, plan: 'business' });
  await fetch(url, { method: 'POST', mode: 'no-cors' });
  await rpc.seats.take({ serverId, memberId: (await rpc.users.current()).id });
  // Waits until the client knows of the loss, so that the message is written by someone it takes
  // to have no seat.
  await expect.poll(() => getPlace().server?.can).not.toContain('can_ask_bots');

  // `write` puts the cursor into the message box, which the typing below relies on.
  openPlace({ room: serverId, channelId }, { write: true });
  await expect.element(page.getByRole('textbox', { name: 'Message #boats' })).toHaveFocus();
  await type(`@${bot?.name} how many are there?`);
  await pressKeys('Enter');
  // It stays for whoever points at it.
  await hover(notice(`${bot?.name} won't answer you here`));
  await press(button('See seats'));
  await expect.element(page.getByText('Your seat')).toBeVisible();
});

// Follows one seat through asking, giving and taking back, and checks the right with the backend
// after each change, not just what the page says.
test('who asks for a seat gets it for what was said, and loses it at once', async () => {
  const { bob, serverId } = await openWorkspace({ channels: ['boats'] });
  const { pay } = watchPayments();
  openSettings('server');
  await press(button('Choose seats'));
  await press(button('$30 a month'));
  await pay();
  await expect.element(page.getByText('Business server')).toBeVisible();
  // Asked as bob. If he couldn't see the server this would be undefined, which fails both
  // comparisons.
  const mayAsk = async () => (await bob.servers.get({ serverId }))?.can.includes('can_ask_bots');
  // A business server alone gives bob nothing; it takes a seat.
  expect(await mayAsk()).toBe(false);
  await bob.seats.ask({ serverId });
  openSettings('server-wallet');
  await expect.element(page.getByText('bob asked for a seat')).toBeVisible();
  await press(button('Give seat to bob'));
  // The one seat bought is already given, so giving bob one means buying a second: 2 at $30 make
  // the $60.00 below.
  await expect.element(page.getByText(/so this adds one: 2 seats at \$30 each/)).toBeVisible();
  await press(button('Add a seat and give it'));
  await expect.element(page.getByText('2 of 2 seats given')).toBeVisible();
  await expect.element(page.getByText('2 seats: $60.00 a month')).toBeVisible();
  expect(await mayAsk()).toBe(true);
  // Opens the page at bob, by his id.
  openSettings('server-people', undefined, (await bob.users.current()).id);
  // What stands above has its height once that is known.
  await expect.element(page.getByText('What bob can do')).toBeVisible();
  await press(button('Take back'));
  await expect.element(page.getByText('Chat-only', { exact: true })).toBeVisible();
  // Gone as soon as it is taken back, not at the end of the month that was paid for.
  expect(await mayAsk()).toBe(false);
});

test('nobody is told to ask for a seat once they have all ended', async () => {
  const { backend, bob, serverId } = await openWorkspace({ channels: ['boats'] });
  const { url = '' } = await rpc.seats.checkout({ serverId, plan: 'business' });
  await fetch(url, { method: 'POST', mode: 'no-cors' });
  // Whoever has handed a server on doesn't pay for it any more.
  const memberId = (await bob.users.current()).id;
  await rpc.servers.offerOwnership({ serverId, memberId });
  await bob.servers.answerOwnership({ serverId, accept: true });
  // 32 days, which is longer than any month, so the paid time is over wherever it began.
  await backend.passTime(32 * 24 * 3_600_000);
  await rpc.wallet.status({ walletId: `server:${serverId}` });
  openSettings('server-people');
  await expect.element(page.getByText(/^Its seats ended\. Bots and building are/)).toBeVisible();
  // With no seats left to give, asking for one would lead nowhere.
  expect(button('Ask for a seat').query()).toBeNull();
});

// The server goes from ann to bob, back to ann and to bob again; the seats bob bought show what
// happens to a bill when the owner changes.
test('who gets a server back goes on with its seats, and a member finds nothing to pay', async () => {
  const { ann, bob, serverId } = await openWorkspace({ channels: ['boats'] });
  const { pay } = watchPayments();
  const bobId = (await bob.users.current()).id;
  await rpc.servers.offerOwnership({ serverId, memberId: bobId });
  await bob.servers.answerOwnership({ serverId, accept: true });
  const { url = '' } = await bob.seats.checkout({ serverId, plan: 'business' });
  await fetch(url, { method: 'POST', mode: 'no-cors' });
  // Handing the server on leaves ann as an admin, who could still manage it; without the role she
  // is a plain member.
  await bob.members.setRole({ serverId, memberId: ann.id, role: 'admin', on: false });
  // The settings are opened once the client has heard of it, or they might still show an admin's
  // pages.
  await expect.poll(() => getPlace().server?.can).not.toContain('can_manage_server');
  openSettings('server-people');
  await expect.element(page.getByText('1 of 1 seat given')).toBeVisible();
  expect(button('Overview').query()).toBeNull();

  await bob.servers.offerOwnership({ serverId, memberId: ann.id });
  await rpc.servers.answerOwnership({ serverId, accept: true });
  // The seats were bob's to pay, so with ann as owner they run out unless she takes them on.
  await expect.element(page.getByText(/^The seats end on /)).toBeVisible();
  await press(button('Billing'));
  await expect.element(page.getByText(/^None: the seats end on /)).toBeVisible();
  // Going on is an order of its own, which ann has to pay before the end date disappears.
  await press(button('Go on with them'));
  await pay();
  await expect.element(page.getByText('1 seat: $30.00 a month')).toBeVisible();
  await expect.element(button('End seats')).toBeVisible();
  await expect.element(page.getByText(/^The seats end on /)).not.toBeInTheDocument();

  // Whoever hands it on while they look at the bill sees that it isn't theirs any more.
  await rpc.servers.offerOwnership({ serverId, memberId: bobId });
  await bob.servers.answerOwnership({ serverId, accept: true });
  // The page is still open from before, so the bill has to go by itself, without being opened
  // anew.
  await expect.element(button('End seats')).not.toBeInTheDocument();
  expect(topUp.query()).toBeNull();
});
