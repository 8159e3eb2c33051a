/*
 * Drives the composer inside a whole workspace, with gestures in a real browser. The tests open a
 * channel, type at whatever has the focus, and then look at the page. Where a message or a
 * channel's name has to be stored, they ask the backend too.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const field = () => page.getByRole('textbox', { name: 'Message #general' });

/**
 * Waiting for the focus matters, because the gestures that follow type into whatever holds it.
 */
async function openComposer() {
  const opened = await openWorkspace({ channels: ['general'] });
  openPlace({ room: opened.serverId, channelId: opened.idOf('general') }, { write: true });
  await expect.element(field()).toHaveFocus();
  return opened;
}

test.each(['/catchup', '/poll', '/brief'])(
  '%s leaves the words that stand behind it',
  async (command) => {
    await openComposer();
    await type('water the plants');
    // Home puts the caret before the words, so the field reads `/pollwater the plants`, without a
    // blank between, until the command is picked.
    await pressKeys('Home');
    await type(command);
    // Enter has to pick from the menu here, so an option must be there first.
    await expect.element(page.getByRole('option').first()).toBeVisible();
    await pressKeys('Enter');
    await expect.element(field()).toHaveTextContent(/^water the plants$/);
  },
);

test('a text that is too long to paste is refused with a word', async () => {
  await openComposer();
  const clipboardData = new DataTransfer();
  // Five characters 4,000 times over make 20,000.
  clipboardData.setData('text/plain', 'long '.repeat(4_000));
  field()
    .element()
    .dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  await expect.element(page.getByText(/^Messages here are up to \d+ characters$/)).toBeVisible();
});

test('whoever has pressed the name of a channel and writes on talks, and a new name can be taken back', async () => {
  const { bob, idOf } = await openComposer();
  const name = page.getByRole('main').getByRole('button', { name: 'general', exact: true });
  // Nothing below puts the focus back into the field: the typed words have to find their way there
  // from the name.
  await press(name);
  await type('ok see you');
  await pressKeys('Enter');
  const channelId = idOf('general');
  const said = async () =>
    (await bob.messages.list({ channelId, limit: 9 }))?.messages.at(-1)?.text;
  await expect.poll(said).toBe('ok see you');

  await press(name, { times: 2 });
  await type('news');
  await pressKeys('Enter');
  await press(page.getByRole('button', { name: 'Undo' }));
  await expect.element(name).toBeVisible();
  // The page can show the old name before the backend has it, so the stored one is polled as well.
  const stored = async () =>
    (await bob.servers.channels()).find(({ _id }) => _id === channelId)?.name;
  await expect.poll(stored).toBe('general');
});

test('where nobody can write, what is typed after a press on the name changes nothing', async () => {
  const { serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = await rpc.channels.create({ serverId, name: 'ideas', type: 'forum' });
  openPlace({ room: serverId, channelId });
  const name = page.getByRole('main').getByRole('button', { name: 'ideas', exact: true });
  await press(name);
  await type('ok see you');
  await pressKeys('Enter');
  await expect.element(name).toBeVisible();
  expect(page.getByRole('dialog').query()).toBeNull();
});
