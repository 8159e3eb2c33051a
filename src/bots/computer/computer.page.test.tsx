import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { press } from '#weftkit/testing/gestures.ts';

const dialog = () => page.getByRole('dialog', { name: "Pip's computer" });
const editor = () => dialog().getByRole('textbox', { name: 'Message @Pip' });

test('whoever opens a computer can write at once, however late the chat comes', async () => {
  const { backend } = await openWorkspace();
  const [pip] = await rpc.bots.reachable();
  await backend.misbehave({ to: 'bots.chat', how: 'hold' });
  offer('openBotComputer')?.(pip?.id ?? '');
  await expect.element(dialog()).toBeVisible();
  await backend.behave();
  await expect.element(editor()).toHaveFocus();
  await press(dialog().getByRole('button', { name: 'Close' }));
  await expect.element(dialog()).not.toBeInTheDocument();

  // Somebody who is busy already isn't led away.
  await backend.misbehave({ to: 'bots.chat', how: 'hold' });
  offer('openBotComputer')?.(pip?.id ?? '');
  const tab = dialog().getByRole('tab', { name: 'App' });
  await press(tab);
  await backend.behave();
  await expect.element(editor()).toBeVisible();
  await expect.element(tab).toHaveFocus();
});

test('a computer shows what was run, though the first answers got lost', async () => {
  const { backend } = await openWorkspace();
  const flag = 'plenora.sync.live.queries';
  localStorage.setItem(flag, 'off');
  onTestFinished(() => localStorage.removeItem(flag));
  const [pip] = await rpc.bots.reachable();
  await backend.misbehave({ to: 'bots.activity', how: 'drop', times: 4 });
  offer('openBotComputer')?.(pip?.id ?? '');
  await expect.element(dialog().getByRole('log', { name: 'Terminal' })).toBeVisible();
});

test('a computer closes when its bot is gone', async () => {
  const { bob, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  await rpc.bots.command({ channelId, text: '/bot keep our oars' });
  const [bot] = await rpc.bots.mine();
  const key = bot?.id ?? '';
  expect(await bob.bots.activity({ key })).not.toBeNull();
  offer('openBotComputer')?.(key);
  const computer = page.getByRole('dialog', { name: `${bot?.name}'s computer` });
  await expect.element(computer).toBeVisible();
  await rpc.bots.remove({ key });
  await expect.element(computer).not.toBeInTheDocument();
  expect(await bob.bots.activity({ key })).toBeNull();
});

test('a bot that still works can be stopped beside its computer, whatever it finished since', async () => {
  await openWorkspace();
  const [pip] = await rpc.bots.reachable();
  const { dmId: channelId } = await rpc.bots.chat({ key: pip?.id ?? '' });
  offer('openBotComputer')?.(pip?.id ?? '');
  await rpc.messages.send({ channelId, text: 'empty the list' });
  await expect.element(dialog().getByRole('button', { name: 'Approve' })).toBeVisible();
  await rpc.messages.send({ channelId, text: 'who has the router?' });
  await expect
    .poll(async () => {
      const newest = (await rpc.messages.list({ channelId, limit: 1 }))?.messages[0];
      return newest?.kind === 'bot' && newest.data.status;
    })
    .toBe('done');

  const stop = dialog().getByRole('button', { name: 'Stop' });
  await press(stop);
  await expect.element(dialog()).toHaveTextContent('ann stopped Pip');
  await expect.element(stop).not.toBeInTheDocument();
});
