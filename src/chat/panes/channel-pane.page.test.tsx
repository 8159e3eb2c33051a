import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { pressKeys, type } from '#weftkit/testing/gestures.ts';

const log = () => page.getByRole('log');

test('two people talk', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['general'] });
  const channelId = idOf('general');
  openPlace({ room: serverId, channelId }, { write: true });
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toHaveFocus();
  await type('Hello **there**');
  await pressKeys('Enter');
  await expect.element(log()).toHaveTextContent('Hello there');
  await expect
    .poll(async () => (await bob.messages.list({ channelId, limit: 1 }))?.messages[0]?.text)
    .toBe('Hello **there**');
  await bob.messages.send({ channelId, text: 'Hi @ann' });
  await expect.element(log()).toHaveTextContent('Hi @ann');
});
