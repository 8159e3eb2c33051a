/*
 * Checks the two ways out of the first-run screen, making a server and pasting an invite, each
 * with one answer of the backend lost. Both start with a person who has left every server, and end
 * by comparing the whole list of servers, so that a double would show.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { press } from '#weftkit/testing/gestures.ts';

/** The window of somebody who has just left their last server. */
async function openFirstRun() {
  const opened = await openWorkspace();
  const { id } = await rpc.users.current();
  // The screen is for people without a server, so ann leaves each one that the workspace gave her.
  for (const { _id: serverId } of await rpc.servers.list()) {
    await rpc.members.remove({ serverId, memberId: id });
  }
  await expect.element(page.getByRole('heading', { name: 'Welcome, ann' })).toBeVisible();
  return opened;
}

const serverMenu = (name: string) => page.getByRole('button', { name, exact: true });
const namesOfServers = async () => (await rpc.servers.list()).map(({ name }) => name);

test('one press makes one server, also when the answer gets lost', async () => {
  const { backend } = await openFirstRun();
  // The request is tried with its answer dropped once; the exact list below fails if a repeat
  // makes a second server.
  await backend.misbehave({ to: 'servers.create', how: 'drop', times: 1 });
  await press(page.getByRole('button', { name: 'Start my server' }));
  await expect.element(serverMenu("ann's server")).toBeVisible();
  expect(await namesOfServers()).toEqual(["ann's server"]);
});

test('a pasted link joins by itself, and its one use is not lost with the answer', async () => {
  const { backend, bob } = await openFirstRun();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  // With a single use, a repeated join that counted anew would be refused.
  const code = await bob.invites.create({ serverId, maxUses: 1 });
  const field = page.getByRole('textbox', { name: 'Got an invite? Paste it here' });
  // Sends a paste event with its own data, without the system's clipboard. It has to bubble to
  // reach React's listener at the root.
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', text);
    field.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  };

  await press(field);
  // The first text is no link at all; the second has the form of an invite, but an unknown code.
  paste('no invite');
  paste('https://plenora.example/i/nonsense');
  await expect.element(page.getByText("This invite doesn't work any more.")).toBeVisible();
  await expect.element(field).toHaveFocus();

  // From here one answer is lost, and the person must still end up in Rowing.
  await backend.misbehave({ to: 'invites.join', how: 'drop', times: 1 });
  paste(`https://plenora.example/i/${code}`);
  await expect.element(serverMenu('Rowing')).toBeVisible();
  expect(await namesOfServers()).toEqual(['Rowing']);
});
