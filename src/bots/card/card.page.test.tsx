/*
 * Drives the card of a bot in a browser page and checks both what the card shows and what the
 * backend then reports, sometimes asked as Bob, a second person. Each test opens a workspace of
 * its own, gets hold of a bot and opens its card from the member list or from a name in a message.
 * The locators at the top are functions that search anew at each use, so they stay good while the
 * card closes, reopens or renders again. Steps wait for calm before they press, as a row that
 * moves would let the press land elsewhere.
 */
import '#src/testing/watch-renders.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { untilCalm } from '#src/testing/watch-renders.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { settled } from '#weftkit/testing/faults.ts';
import { hover, press, type } from '#weftkit/testing/gestures.ts';
import { watchRest } from '#weftkit/testing/watch-rest.ts';

const members = () => page.getByRole('complementary', { name: 'Members' });
/**
 * Looked up by its words rather than by a name, so another open dialog counts as the card only if
 * it says "Made by" as well.
 */
const card = () => page.getByRole('dialog').filter({ hasText: 'Made by' });
const button = (name: string | RegExp) => card().getByRole('button', { name });

/** Rows move as it gets known who is there, and who works. */
async function pressMember(name: RegExp) {
  // Several buttons may match the name, and an action on more than one match would throw, so the
  // first is taken.
  const row = members().getByRole('button', { name }).first();
  await expect.element(row).toBeVisible();
  await untilCalm();
  await settled();
  await press(row);
  // This button shows that the card has opened. Callers press inside the card right after this
  // returns, hence one more wait.
  await expect.element(button('Computer')).toBeVisible();
  await settled();
}

/** A bot of Ann's, whose card is open, and what Bob sees of it. */
async function openCard() {
  const opened = await openWorkspace({ channels: ['boats'] });
  const channelId = opened.idOf('boats');
  openPlace({ room: opened.serverId, channelId });
  await rpc.bots.command({ channelId, text: '/bot --ttl 3d keep our <b>oars</b>' });
  const [bot] = await rpc.bots.mine();
  // With no bot in the list both become empty strings, so a failed command shows up later, at the
  // member row, and not here.
  const { id: key = '', name = '' } = bot ?? {};
  // Asks again at each call, as Bob, so that a test can poll it until a change has arrived.
  const bobs = async () => (await opened.bob.bots.list({ room: opened.serverId }))[0];
  await pressMember(new RegExp(name));
  return { ...opened, channelId, key, name, bobs };
}

test('what its maker changes on the card of a bot is so for everybody', async () => {
  const { bob, channelId, key, name, bobs, serverId } = await openCard();
  await expect.element(card()).toHaveTextContent(/Made by ann.*Leaves .*keep our <b>oars<\/b>/);

  await rpc.bots.command({ channelId, text: `/bot remember ${name} ../../etc` });
  await press(button('What it remembers (1)'));
  await expect.element(card()).toHaveTextContent('../../etc');
  await settled();
  await press(button('Forget everything'));
  await expect.element(card()).toHaveTextContent('Nothing yet.');
  // The card only proves what its maker sees. This asks the backend as Bob.
  expect(await bob.bots.memories({ key })).toEqual([]);

  await press(button('Change its face'));
  await press(page.getByRole('radio', { name: 'moss' }));
  await expect.poll(async () => (await bobs())?.face).toBe('moss');

  await press(button('Remix'));
  const remix = page.getByRole('dialog', { name: `Remix ${name}` });
  // Typing goes to whatever has the focus, so the test must not type before the text box has it.
  await expect.element(remix.getByRole('textbox')).toHaveFocus();
  await type('Count them');
  // Searched for within the dialog, because the card has a button of the same name.
  await press(remix.getByRole('button', { name: 'Remix' }));
  await expect.poll(async () => (await bob.bots.list({ room: serverId })).length).toBe(2);

  // There are two bots now, and the remix may have a name that starts like the first one. For a
  // bot named "Oar" the pattern takes "Oar, bot" but not "Oar2", as there is no word boundary
  // between "r" and "2".
  await pressMember(new RegExp(`^${name}\\b(?!\\d)`));
  await press(button('Dismiss'));
  await press(page.getByRole('alertdialog').getByRole('button', { name: 'Dismiss' }));
  await expect.poll(async () => (await bob.bots.list({ room: serverId })).length).toBe(1);
  await expect.element(page.getByRole('log')).toHaveTextContent(/dismissed/i);
});

test('its maker takes the files of a bot home', async () => {
  const { name } = await openCard();
  const saved: string[] = [];
  // Keeps the browser from really downloading, and notes the file name instead. It has to be a
  // plain function, since an arrow function would not get the link as "this".
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (
    this: HTMLAnchorElement,
  ) {
    saved.push(this.download);
  });
  // The prototype is shared by the whole page, so the real click must come back even when the test
  // fails.
  onTestFinished(() => save.mockRestore());
  await press(button('Download source'));
  await expect.poll(() => saved).toEqual([`${name}.zip`]);
});

test('whoever may not change a bot is offered nothing that would be refused', async () => {
  const { idOf, serverId } = await openWorkspace();
  openPlace({ room: serverId, channelId: idOf('workshop') });
  await pressMember(/Pip/);
  await press(button(/What it remembers/));
  await expect.element(card()).toHaveTextContent('Pia has the key');
  // The names are read once, without waiting. That is sound only because the memory text has shown
  // by now, so the card is no longer empty.
  const names = card()
    .getByRole('button')
    .elements()
    .map((element) => element.textContent);
  // Joined into one string, so a single pattern covers all the buttons, and a failure prints the
  // whole list.
  expect(names.join()).not.toMatch(/Edit|Forget|Dismiss|Remix|Files|source|Pause|Delete|share/);
});

test('the card that a name in a text opens fits the window, and keeps what is typed there', async () => {
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId });
  await rpc.bots.command({ channelId, text: '/bot keep our oars' });
  const [{ name = '' } = {}] = await rpc.bots.mine();
  await rpc.messages.send({ channelId, text: `Ask @${name} about it` });
  const mention = page.getByRole('log').getByText(`@${name}`).last();
  // It answers below, which moves the name to the middle.
  await expect.element(page.getByRole('log')).toHaveTextContent(/about it.*I follow a script/);
  await untilCalm();
  await hover(mention);

  await press(page.getByRole('button', { name: 'Remix' }));
  const words = page.getByRole('dialog', { name: `Remix ${name}` }).getByRole('textbox');
  await expect.element(words).toHaveFocus();
  await type('Count them');
  // Starts watching before the pointer moves, so that what the move sets off is waited for too.
  const rest = watchRest();
  await hover(words);
  // The card would close a moment after the pointer has left it.
  await rest();
  await expect.element(words).toHaveValue('Count them');
});

test('the way to a bot’s wallet waits for the balance, which would push it from under the pointer', async () => {
  const { backend, serverId, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  openPlace({ room: serverId, channelId });
  await rpc.bots.command({ channelId, text: '/bot keep our oars' });
  const [{ name = '' } = {}] = await rpc.bots.mine();
  // Has to come before the card opens, or the balance could arrive before anything holds it back.
  await backend.misbehave({ to: 'wallet.status', how: 'hold' });
  await pressMember(new RegExp(name));
  // A query gives null at once instead of waiting. The card is known to be open here, so null
  // means that the button is held back, not that the card is late.
  expect(button(/^Open the wallet/).query()).toBeNull();

  await backend.behave();
  await expect.element(button(/^Open the wallet/)).toBeVisible();
});
