/*
 * These tests go through the menu under the open server's name: switching by press and by typing,
 * the menu each entry has of its own, a server that loads late, and a narrow window. They check
 * where the focus is as well as what is visible, because an entry that appears or a place that
 * changes could easily take it away.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * A string matches part of an accessible name, so extra words in a label, such as news beside the
 * name, don't get in the way.
 */
const name = (text: string) => page.getByRole('button', { name: text });
const item = (text: string) => page.getByRole('menuitem', { name: text });
/**
 * Locators look the page up anew at each use, so this one can be shared by tests and by menus that
 * come and go.
 */
const menu = page.getByRole('menu');

test('the entries of servers are items of the menu, and have menus of their own', async () => {
  await openWorkspace({ channels: ['boats'] });
  await press(name('Rowing'));
  await expect.element(item('Server settings')).toBeVisible();
  // It is hers.
  expect(item('Leave server').query()).toBeNull();
  // Choosing the server that is already open just closes the menu.
  await press(item('Rowing'));
  await expect.element(menu).not.toBeInTheDocument();

  await press(name('Rowing'));
  // The right button opens the entry's own menu while the first stays, so the new one is at index
  // 1.
  await press(item('Harbour Lane Workshop'), { button: 'right' });
  await expect.element(menu.nth(1)).toBeVisible();
  await pressKeys('Escape');
  await expect.element(menu.nth(1)).not.toBeInTheDocument();
  // Typing goes to the outer menu, which shows that Escape closed only the inner one. The letters
  // move the focus to the entry that begins with them, and Enter chooses it.
  await type('harb');
  await pressKeys('Enter');
  await expect.element(name('Harbour Lane Workshop')).toBeVisible();
  await expect.element(menu).not.toBeInTheDocument();
});

test('a menu that opens before its server has loaded stays open, and gets the rest then', async () => {
  // What the backend sends by itself can't be held back.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  // Local storage outlives a test, so the setting has to be taken out again.
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  const { backend } = await openWorkspace({ channels: ['boats'] });
  const { serverId } = await rpc.servers.create({ name: 'Sailing' });
  // Only the full server is held back. The list still answers, so the name can show and the menu
  // can open.
  await backend.misbehave({ to: 'servers.get', how: 'hold' });
  openPlace({ room: serverId });
  await press(name('Sailing'));
  await pressKeys('ArrowDown');
  await expect.element(item('Direct messages')).toHaveFocus();
  await backend.behave();
  await expect.element(item('Create channel')).toBeVisible();
  // The items that came in late must not move the focus from where the arrow key put it.
  await expect.element(item('Direct messages')).toHaveFocus();
});

test('in a narrow window the navigation leads to another server, and closes over its channel', async () => {
  await openWorkspace({ channels: ['boats'], width: 640 });
  const navigation = page.getByRole('dialog', { name: 'Navigation' });
  await press(name('Toggle sidebar'));
  await press(name('Rowing'));
  await press(item('Harbour Lane Workshop'));
  const channel = navigation.getByRole('button', { name: 'garden' });
  await expect.element(channel).toBeVisible();
  // The header stays the same element from one place to the next, so the button that opened the
  // menu can keep the focus.
  await expect.element(name('Harbour Lane Workshop')).toHaveFocus();
  await press(channel);
  await expect.element(navigation).not.toBeInTheDocument();
});
