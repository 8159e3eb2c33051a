/*
 * The dialog for adding a server is driven here in a browser, once by making a server and once by
 * joining with an invite. The first test goes on to the welcome screen, where a step gains a
 * picture named Done after its work has happened. Elements are found by role and name, so a
 * changed label breaks these tests.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { addServer } from '#src/servers/add-server.tsx';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

test('who makes a server by keyboard, from within the settings, writes there at once', async () => {
  await openWorkspace({ channels: ['boats'] });
  openSettings();
  await expect.element(page.getByRole('dialog', { name: 'Settings' })).toBeVisible();
  // The settings are still open here, so the shortcut has to work from within another dialog.
  await pressKeys('Control+k');
  await type('>create or join');
  await expect.element(page.getByRole('option', { name: /Create or join/ })).toBeVisible();
  await pressKeys('Enter');
  await expect.element(page.getByRole('textbox', { name: 'Server name' })).toHaveFocus();
  await type('Sailing');
  await pressKeys('Enter');
  await expect.element(page.getByRole('heading', { name: 'Welcome to Sailing' })).toBeVisible();
  // enterServer opens the place with write set, which should put the focus in the message box with
  // no further press.
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toHaveFocus();
  // A press beside a dialog that is still closing counts for nothing.
  const untilClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await untilClosed();

  const first = page.getByRole('button', { name: /^Make a bot/ });
  await press(first);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await pressKeys('Escape');
  await expect.element(first.getByRole('img', { name: 'Done' })).toBeVisible();
  // Dismissing the bot dialog with Escape is enough for its step to count, and no other step is
  // ticked along with it.
  expect(page.getByRole('img', { name: 'Done' }).elements()).toHaveLength(1);
  await untilClosed();

  // The mock resolves at once, so copying depends on no browser permission, and it is restored
  // even when the test fails.
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  onTestFinished(() => copied.mockRestore());
  const invite = page.getByRole('button', { name: /^Invite your friends/ });
  await press(invite);
  await press(page.getByRole('dialog').getByRole('button', { name: 'Copy' }));
  await expect.element(invite.getByRole('img', { name: 'Done' })).toBeInTheDocument();
});

test('who pastes an invite sees where it leads, and gets there', async () => {
  const { bob } = await openWorkspace({ channels: ['boats'] });
  const { serverId } = await bob.servers.create({ name: 'Sailing' });
  addServer();
  const dialog = page.getByRole('dialog');
  await press(dialog.getByRole('tab', { name: 'Join' }));
  await press(dialog.getByRole('textbox', { name: 'Invite link or code' }));
  await type(await bob.invites.create({ serverId }));
  // The member is bob, who made the server. The count comes from the invite's preview, so it shows
  // before anyone has joined.
  await expect.element(dialog.getByText('1 member')).toBeVisible();
  await pressKeys('Enter');
  await expect.element(page.getByRole('button', { name: 'Sailing', exact: true })).toBeVisible();
});
