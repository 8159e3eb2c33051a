import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { live, rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { openHome, openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

async function pick(...names: string[]) {
  for (const name of names) {
    await type(name);
    await expect.element(page.getByRole('option', { name })).toHaveAttribute('data-highlighted');
    await pressKeys('Enter');
  }
}

const search = page.getByRole('combobox', { name: 'Find people and bots' });
const start = () => press(page.getByRole('button', { name: 'Start chat' }));
const heading = (name: string) => page.getByRole('heading', { name });

test('a group is made once, though the answer got lost, and grows by others', async () => {
  const { backend } = await openWorkspace();
  await Promise.all(['cleo', 'dora'].map((name) => backend.newPerson(name)));
  offer('newChat')?.();
  await expect.element(search).toHaveFocus();
  await pick('bob', 'cleo');

  await backend.misbehave({ to: 'dms.createGroup', how: 'drop', times: 1 });
  await start();
  await expect
    .element(page.getByText("Couldn't start the chat. Check your connection"))
    .toBeVisible();
  await start();
  await expect.element(heading('bob, cleo').first()).toBeVisible();
  const groups = await rpc.dms.list();
  expect(groups).toHaveLength(1);

  offer('addToGroup')?.(groups[0]?.id ?? '');
  await expect.element(page.getByText('Pick up to 8')).toBeVisible();
  await expect.element(page.getByRole('option', { name: 'bob' })).not.toBeInTheDocument();
  await pick('dora');
  await press(page.getByRole('button', { name: 'Add to group' }));
  await expect.element(page.getByRole('complementary').getByText('dora')).toBeVisible();
});

test('with one person, and no name, it is the conversation that there was', async () => {
  const { bob, ann } = await openWorkspace();
  const before = await bob.dms.open({ userId: ann.id });
  for (const name of ['', 'Clamps']) {
    offer('newChat')?.();
    await expect.element(search).toHaveFocus();
    await pick('bob');
    if (name) {
      await press(page.getByRole('textbox', { name: 'Name it (optional)' }));
      await type(name);
    }
    await start();
    await expect.element(heading(name || 'bob').first()).toBeVisible();
  }
  const [group, ...others] = (await rpc.dms.list()).sort((one) => (one.group ? -1 : 1));
  expect(group?.group?.members).toHaveLength(2);
  expect(others.map(({ id }) => id)).toEqual([before]);
});

test('whoever could not call somebody writes to them instead', async () => {
  await openWorkspace();
  const { mediaDevices } = navigator;
  const decided = Promise.withResolvers<void>();
  mediaDevices.getUserMedia = async () => {
    await decided.promise;
    throw new DOMException('No', 'NotAllowedError');
  };
  onTestFinished(() => void Reflect.deleteProperty(mediaDevices, 'getUserMedia'));
  openHome();
  const opener = page.getByRole('button', { name: 'New chat' });
  await expect.element(opener).toBeVisible();
  opener.element().focus();
  await pressKeys('Enter');
  await expect.element(search).toHaveFocus();
  await pick('bob');
  await press(page.getByRole('button', { name: 'Start with a call' }));
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Hide call' })).toBeVisible();
  await expect.element(opener).toHaveFocus();
  decided.resolve();
  await expect.element(page.getByRole('textbox', { name: 'Message @bob' })).toHaveFocus();
});

test('beside a channel each bot says what it is there for, but not how it was told to be', async () => {
  const { idOf } = await openWorkspace({ channels: ['boats'] });
  await press(page.getByRole('navigation').getByRole('button', { name: 'boats' }));
  for (const job of ['keep our oars', 'You are our cook']) {
    await rpc.bots.command({ channelId: idOf('boats'), text: `/bot --ttl 3d ${job}` });
  }
  const people = page.getByRole('complementary', { name: 'Members' });
  const [oars, cook] = await rpc.bots.mine();
  const row = (bot = oars) => people.getByRole('button', { name: bot?.name });
  await expect.element(row()).toHaveTextContent(/keep our oars$/);
  await expect.element(row(cook)).toHaveTextContent(/AI$/);
});

test('nobody hears that a channel has no bots before that is known', async () => {
  const { backend } = await openWorkspace();
  const { serverId } = await rpc.servers.create({ name: 'Choir' });
  const channelId = await rpc.channels.create({ serverId, name: 'songs', type: 'text' });
  await rpc.bots.command({ channelId, text: '/bot sing along' });
  await backend.misbehave({ to: 'bots.list', how: 'hold' });
  openPlace({ room: serverId, channelId });
  const people = page.getByRole('complementary', { name: 'Members' });
  const said = new Set<boolean>();
  const changes = new MutationObserver(() => said.add(!!people.getByText('No bots here').query()));
  changes.observe(document.body, { childList: true, subtree: true });
  onTestFinished(() => changes.disconnect());
  const online = live.query('presence.room', { room: serverId });
  await expect.poll(() => online.getSnapshot().status).toBe('ready');

  await backend.behave();
  await expect.element(people).toHaveTextContent('sing along');
  expect([...said]).toEqual([false]);
});
