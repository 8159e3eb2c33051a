/*
 * Plays whole exchanges with bots in an opened workspace: asking, approving, stopping, undoing,
 * and writing to a bot that is paused. The page is Ann's; Bob acts through his own client, which
 * sends and decides as a second person and reads back what the backend has stored. Most steps wait
 * for the page or the backend to reach a state before the next key is pressed, since keys go to
 * whatever has the focus then.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { pressInToolbar } from '#src/chat/testing/press-in-toolbar.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const log = () => page.getByRole('log');

test('a bot writes, asks before it goes on, is stopped, and takes back what it did', async () => {
  const { bob, idOf, serverId } = await openWorkspace();
  const channelId = idOf('workshop');
  openPlace({ room: serverId, channelId }, { write: true });
  const ask = async (text: string) => {
    await press(page.getByRole('textbox', { name: 'Message #workshop' }));
    await type(`@pip ${text}`);
    await pressKeys('Enter');
  };
  // Read from the backend and not from the page, so it tells what was stored. The limit of 1 gives
  // the latest message.
  const last = async () => (await bob.messages.list({ channelId, limit: 1 }))?.messages[0];

  await ask('add a glue pot to the list');
  await expect.element(page.getByRole('button', { name: 'Undo' })).toBeVisible();
  // The button is used by key, because it goes away once the changes are undone. The focus then
  // has to land on the log and not get lost with the button.
  (page.getByRole('button', { name: 'Undo' }).element() as HTMLElement).focus();
  await pressKeys('Enter');
  await expect.element(log()).toHaveTextContent('Changes undone');
  await expect.element(log()).toHaveFocus();

  // While it asks, it goes on for as long as nobody answers.
  await ask('empty the list');
  await expect.element(page.getByRole('button', { name: 'Approve' })).toBeVisible();
  // The row carries the message's id in an attribute, which ties the toolbar to the very message
  // that is asking.
  const asking = document.querySelector(`[data-message="${(await last())?.id}"]`);
  await pressInToolbar(asking as HTMLElement, 'Stop');
  await expect.element(log()).toHaveTextContent('ann stopped Pip');
  await expect.element(page.getByRole('button', { name: 'Approve' })).not.toBeInTheDocument();

  // Asked anew, since stopping took the first approval away. This time it is granted.
  await ask('empty the list');
  await expect.element(page.getByRole('button', { name: 'Approve' })).toBeVisible();
  expect(await last()).toMatchObject({
    data: { parts: [{ type: 'approval', status: 'pending' }] },
  });
  await press(page.getByRole('button', { name: 'Approve' }));
  await expect.element(page.getByRole('button', { name: 'Approve' })).not.toBeInTheDocument();
  // The bot goes on after the press, so its final status is polled for.
  await expect.poll(async () => (await last())?.data).toMatchObject({ status: 'done' });
  await expect.element(log()).toHaveTextContent('Approved');
});

test('a bot is asked from the start of the channel, in words that follow its name', async () => {
  const { idOf, serverId } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('general');
  // This command makes a bot in the channel; its name is read back below because the test does not
  // choose it.
  await rpc.bots.command({ channelId, text: '/bot count the boats' });
  openPlace({ room: serverId, channelId });
  const [bot] = await rpc.bots.mine();
  // It moves until all is there.
  await press(page.getByRole('button', { name: `Ask ${bot?.name}` }));
  // Typed with no press on the field first: asking the bot has to leave the focus in the composer,
  // behind its name.
  await type('what is on the list?');
  await expect
    .element(page.getByRole('textbox', { name: 'Message #general' }))
    .toHaveTextContent(new RegExp(`${bot?.name} bot\\W+what is on the list`));
});

// Both ways lead to the same notice. In a channel the bot has to be called by name, while in its
// own chat any message is meant for it.
test.each([
  { where: 'calls it in a channel', isAlone: false },
  { where: 'is alone with it', isAlone: true },
])('who writes to a bot that is paused, and $where, hears so', async ({ isAlone }) => {
  const { idOf, serverId } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  await rpc.bots.command({ channelId, text: '/bot count the boats' });
  // The fallback keeps key and name strings for the type checker should the list be empty.
  const [{ id: key, name } = { id: '', name: '' }] = await rpc.bots.mine();
  const { dmId } = await rpc.bots.chat({ key });
  await rpc.bots.pause({ key, paused: true });
  const place = isAlone ? { room: `dm:${dmId}`, channelId: dmId } : { room: serverId, channelId };
  openPlace(place, { write: true });
  // The keys below go to whatever has the focus, so the composer must have it first.
  await expect.element(page.getByRole('textbox', { name: /^Message/ })).toHaveFocus();
  // Beside the chat stands what it does, once the bots here are known.
  await expect.element(page.getByText(/^(Working|count the boats)$/)).toBeVisible();
  await type(isAlone ? 'How many are there?' : `@${name} how many are there?`);
  await pressKeys('Enter');
  await expect.element(page.getByText(`${name} won't answer you now`)).toBeVisible();
});

// Ann has the page open but did not ask, so she reads whom the bot waits for and gets no button to
// approve.
test('whoever looks on reads whom a bot waits for, and what they decided', async () => {
  const { bob, idOf, serverId } = await openWorkspace();
  const channelId = idOf('workshop');
  openPlace({ room: serverId, channelId });
  await bob.messages.send({ channelId, text: '@pip empty the list' });
  const alert = log().getByRole('alert');
  await expect.element(alert).toHaveTextContent('Waiting for bob');
  await expect.element(page.getByRole('button', { name: 'Approve' })).not.toBeInTheDocument();
  const asking = (await bob.messages.list({ channelId, limit: 1 }))?.messages[0];
  // Bob decides through his client, so the change has to reach Ann's page by itself.
  await bob.bots.decide({ messageId: asking?.id ?? '', key: 'empty', approve: false });
  await expect.element(alert).toHaveTextContent('Denied by bob');

  // Later it is history, which alarms nobody.
  openPlace({ room: serverId, channelId: idOf('general') });
  await expect.element(log()).not.toHaveTextContent('Denied by bob');
  openPlace({ room: serverId, channelId });
  await expect.element(log()).toHaveTextContent('Denied by bob');
  await expect.element(alert).not.toBeInTheDocument();
});

test('commands of the bots’ connectors are suggested while somebody types them', async () => {
  const { idOf, serverId } = await openWorkspace();
  openPlace({ room: serverId, channelId: idOf('workshop') }, { write: true });
  const field = page.getByRole('textbox', { name: 'Message #workshop' });
  await press(field);
  await type('/tool');
  // The part before the colon is left open here, and the next check accepts any lower-case
  // letters, digits and hyphens for it.
  await expect.element(page.getByRole('option')).toHaveTextContent(/:tool-list.*Tool list ·/);
  // Enter takes the suggestion into the field instead of sending "/tool" as a message.
  await pressKeys('Enter');
  await expect.element(field).toHaveTextContent(/^\/[a-z0-9-]+:tool-list/);
});
