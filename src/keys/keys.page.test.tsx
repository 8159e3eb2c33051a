/*
 * Presses the shortcuts in an opened workspace and checks which channel's message field gets the
 * focus. Bob writes from outside to make channels unread, so each part builds on the channel that
 * the part before left open.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

const field = (name: string) => page.getByRole('textbox', { name: `Message #${name}` });

test('keys lead from channel to channel and read them, while somebody writes too', async () => {
  const { bob, idOf, serverId } = await openWorkspace({ channels: ['boats', 'oars', 'ropes'] });
  // The last message of one's own is a key away, too.
  await rpc.messages.send({ channelId: idOf('boats'), text: 'Mine' });
  await press(page.getByRole('button', { name: 'boats', exact: true }));
  await expect.element(page.getByText('Mine')).toBeVisible();
  await press(field('boats'));
  await pressKeys('Alt+ArrowUp');
  await expect.element(field('general')).toHaveFocus();
  // From the first channel, one step up goes around the end to the last.
  await pressKeys('Alt+ArrowUp');
  await expect.element(field('ropes')).toHaveFocus();

  await bob.messages.send({ channelId: idOf('oars'), text: 'Rain' });
  const unread = page.getByRole('button', { name: 'Unread oars' });
  await expect.element(unread).toBeVisible();
  // Only oars is unread and ropes is open, so the step down from ropes goes around to oars.
  await pressKeys('Alt+Shift+ArrowDown');
  await expect.element(field('oars')).toHaveFocus();

  await bob.messages.send({ channelId: idOf('ropes'), text: 'Sun' });
  await expect.element(page.getByRole('button', { name: 'Unread ropes' })).toBeVisible();
  await pressKeys('Shift+Escape');
  await expect.element(page.getByRole('button', { name: /^Unread/ })).not.toBeInTheDocument();
  // The mark has to be gone in the backend as well, not just on screen.
  await expect.poll(async () => (await rpc.unread.list()).rooms).not.toContain(serverId);
});
