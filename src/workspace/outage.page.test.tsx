/*
 * Opens the workspace in a real page against a test backend, and lets that backend go down, hold
 * an answer or refuse calls. Each test then checks what the person sees, without a press that
 * would load anything again. Changes are made while the page can't hear of them, or answers let
 * through late, so that what appears afterwards has to come from the page's own recovery.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { invitePeople } from '#src/servers/invite-people.tsx';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';

/**
 * Unread channels carry "Unread" in their name; without an exact match, "oars" would find "Unread
 * oars" as well.
 */
const row = (name: string) => page.getByRole('button', { name, exact: true });

test('lists stay through an outage, and are current after it without a press', async () => {
  const { backend, bob, idOf, serverId } = await openWorkspace({ channels: ['boats', 'oars'] });
  await press(row('boats'));
  const channelId = idOf('boats');
  await rpc.pins.pin({ id: await bob.messages.send({ channelId, text: 'The tide table' }) });
  await press(row('Pinned messages'));
  const pins = page.getByRole('dialog', { name: 'Pinned messages' });
  await expect.element(pins.getByText('The tide table')).toBeVisible();

  await backend.goDown();
  await expect.element(page.getByText("Can't reach Plenora. Trying again…")).toBeVisible();
  await expect.element(pins.getByText(/^Reconnecting/)).toBeVisible();
  await expect.element(pins.getByText('The tide table')).toBeVisible();

  // What happens meanwhile reaches nobody.
  const bobsId = (await backend.newPerson('carl')).id;
  // One message goes to a channel that isn't open and one to the open channel, so both the unread
  // mark and the visible chat have to catch up.
  await backend.writeMessages(idOf('oars'), bobsId, 1);
  await backend.writeMessages(channelId, bobsId, 1);
  await backend.growServer(serverId, { channels: 1, people: 1 });
  await backend.comeBack();
  // Channels, unread marks, messages and members are checked one by one, as each could stay stale
  // by itself.
  await expect.element(row('channel-1')).toBeVisible();
  await expect.element(row('Unread oars')).toBeVisible();
  await expect.element(page.getByText('Message 2')).toBeVisible();
  await expect.element(page.getByRole('complementary').getByText('person-1')).toBeVisible();
  await expect.element(pins.getByText(/^Reconnecting/)).not.toBeInTheDocument();
});

test('an invite that was given up stays closed when its link comes', async () => {
  const { backend } = await openWorkspace({ channels: ['boats'] });
  await backend.misbehave({ to: 'invites.create', how: 'hold' });
  invitePeople();
  const dialog = page.getByRole('dialog', { name: /^Invite people/ });
  await expect.element(dialog).toBeVisible();
  await pressKeys('Escape');
  await expect.element(dialog).not.toBeInTheDocument();
  await backend.behave();
  // Another call after the hold is lifted gives the invite's answer time to arrive. Checked at
  // once, the dialog would be absent in any case.
  await rpc.users.current();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a server that failed to open does so by itself as soon as it can', async () => {
  // What the backend sends by itself can't be refused.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  // The setting would otherwise outlast this test and change how later ones in the same browser
  // load.
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  const { backend } = await openWorkspace({ channels: ['boats'] });
  const { serverId } = await rpc.servers.create({ name: 'Sailing' });
  // It is asked for twice as it opens: by itself, and once its changes are heard.
  await backend.misbehave({ to: 'servers.get', how: { status: 503, code: 'BUSY' }, times: 3 });
  // The two requests on opening are refused and so is the next one; the fourth can succeed, and
  // nothing here presses a button to cause it.
  openPlace({ room: serverId });
  await expect.element(page.getByText("Couldn't load this server")).toBeVisible();
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toBeVisible();
});
