/*
 * Opens a thread in a real workspace while the backend holds back its details, and checks that no
 * greeting stands in for the missing introduction.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';

test('a thread begins with what it is about, and with nothing until that is known', async () => {
  const { backend, serverId: room, idOf } = await openWorkspace({ channels: ['boats'] });
  const channelId = idOf('boats');
  const messageId = await rpc.messages.send({ channelId, text: 'Who rows?' });
  const thread = await rpc.threads.create({ messageId });
  await rpc.messages.send({ channelId: thread, text: 'Not me' });
  // Held before the thread opens, or the details could arrive before the check.
  await backend.misbehave({ to: 'threads.get', how: 'hold' });
  openPlace({ room, channelId, thread });
  const panel = page.getByRole('region', { name: 'Thread' });
  await expect.element(panel.getByText('Not me')).toBeVisible();
  // Means something only after the message above is visible: an empty panel would pass too.
  expect(panel.getByText(/^Welcome to/).query()).toBeNull();

  await backend.behave();
  await expect.element(panel.getByRole('heading', { level: 2, name: 'Who rows?' })).toBeVisible();
});
