/*
 * Drives a project's Context tab in the browser and checks how it follows roles, the repository
 * connection and memory files. Each test opens its own workspace, makes a project in a server and
 * opens that project's channel. Changes that come from elsewhere are made by backend calls while
 * the page is up, and the expectations wait until it shows them.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPlace } from '#src/workspace/open-place.ts';
import { press } from '#weftkit/testing/gestures.ts';

test('whoever may decide about repositories sees so at once, but for a timeout', async () => {
  const { ann, bob } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  // The server is Bob's, and the viewer, Ann, comes in by his invite as an ordinary member. That
  // is why she first sees the sentence about who can link, and not the button.
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  const { groupId } = await bob.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  openPlace({ room: serverId, channelId: groupId });
  await press(page.getByRole('tab', { name: 'Context' }));
  await expect.element(page.getByText('A server owner or administrator can link')).toBeVisible();

  const link = page.getByRole('button', { name: 'Link repository' });
  await bob.members.setRole({ serverId, memberId: ann.id, role: 'admin', on: true });
  await expect.element(link).toBeVisible();
  const timeout = { serverId, memberId: ann.id };
  await bob.members.timeout({ ...timeout, minutes: 5 });
  await expect.element(link).not.toBeInTheDocument();
  // Zero minutes ends the timeout. That the button returns without a new `setRole` shows that the
  // role itself was kept all along.
  await bob.members.timeout({ ...timeout, minutes: 0 });
  await expect.element(link).toBeVisible();
});

test('what can be linked follows the connection that somebody makes or ends elsewhere', async () => {
  const { serverId } = await openWorkspace({ channels: ['water'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  openPlace({ room: serverId, channelId: groupId });
  await press(page.getByRole('tab', { name: 'Context' }));
  // The button has this general name while no repository is connected; once one is, it is named
  // after it, so the two locators tell the states apart.
  const choose = page.getByRole('button', { name: 'Link repository' });
  await expect.element(choose).toBeVisible();

  const { url } = await rpc.github.start({ serverId });
  const body = new URLSearchParams({ organization: 'rowing-club', repository: 'boat' });
  // Posting the form to the address from `start` plays the part of somebody who completes the
  // connection outside this page.
  await fetch(url, { method: 'POST', body });
  const link = page.getByRole('button', { name: 'Link rowing-club/boat' });
  await expect.element(link).toBeVisible();
  await rpc.github.disconnect({ serverId });
  await expect.element(choose).toBeVisible();
  // Checked as well as the general button, since the old offer must go and not merely be joined by
  // the other.
  await expect.element(link).not.toBeInTheDocument();
});

test('a memory that somebody has begun is there when they come back, until it is saved', async () => {
  const { serverId, idOf } = await openWorkspace({ channels: ['water'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  // Used twice, so that coming back takes the same path as the first visit.
  const begin = async () => {
    openPlace({ room: serverId, channelId: groupId });
    await press(page.getByRole('tab', { name: 'Context' }));
    await press(page.getByRole('button', { name: 'New memory file' }));
  };
  // Without `exact`, any label that merely contains "text" would match too.
  const text = page.getByLabelText('Text', { exact: true });
  await begin();
  await page.getByLabelText('File name').fill('oars');
  await page.getByLabelText('What it’s about').fill('Where they lie');
  await text.fill('Under the jetty');
  openPlace({ room: serverId, channelId: idOf('water') });
  // The form has to be gone before `begin` runs again; otherwise the text found below could be
  // that of the old form, never taken away, and would prove nothing about keeping it.
  await expect.element(text).not.toBeInTheDocument();

  await begin();
  await expect.element(text).toHaveValue('Under the jetty');
  await press(page.getByRole('button', { name: 'Save', exact: true }));
  await expect.element(text).not.toBeInTheDocument();
  const project = await rpc.projects.get({ groupId });
  expect(project?.memoryFiles).toMatchObject([{ name: 'oars', text: 'Under the jetty' }]);
  // Saving ends the draft: the next new file starts empty instead of with "Under the jetty".
  await press(page.getByRole('button', { name: 'New memory file' }));
  await expect.element(text).toHaveValue('');
});

test('what somebody wrote over a memory is told apart from what others made of it meanwhile', async () => {
  const { serverId, idOf } = await openWorkspace({ channels: ['water'] });
  const { groupId } = await rpc.projects.create({ serverId, name: 'Boat', purpose: 'A boat' });
  const oars = { name: 'oars', description: 'Where they lie', text: 'Under the jetty' };
  await rpc.projects.memory({ groupId, operation: 'write', create: true, ...oars });
  // The file's button is found by its description, so the caller passes the version that is stored
  // by then: "Where they lie" at first, "Mind the wasps" after the other change.
  const edit = async ({ description }: typeof oars) => {
    openPlace({ room: serverId, channelId: groupId });
    await press(page.getByRole('tab', { name: 'Context' }));
    await press(page.getByRole('button', { name: description }));
    await press(page.getByRole('button', { name: 'Edit oars' }));
  };
  const text = page.getByLabelText('Text', { exact: true });
  await edit(oars);
  await text.fill('In the shed');
  openPlace({ room: serverId, channelId: idOf('water') });
  await expect.element(text).not.toBeInTheDocument();
  // A write over an existing file names it in `from` and carries its present `at`, where the first
  // write had `create`. The viewer's draft was begun before this one, which is what brings up the
  // notice below.
  const { at = 0 } = (await rpc.projects.get({ groupId }))?.memoryFiles[0] ?? {};
  const theirs = { ...oars, description: 'Mind the wasps', text: 'On the roof' };
  await rpc.projects.memory({ groupId, operation: 'write', from: 'oars', at, ...theirs });

  await edit(theirs);
  await expect.element(text).toHaveValue('In the shed');
  await expect.element(page.getByText('Somebody has changed this since')).toBeVisible();
  await press(page.getByRole('button', { name: 'Save', exact: true }));
  await expect.element(text).not.toBeInTheDocument();
  const project = await rpc.projects.get({ groupId });
  // Only the text had been edited, so the save keeps the other's description, "Mind the wasps",
  // and puts "In the shed" in place of "On the roof".
  expect(project?.memoryFiles).toMatchObject([{ ...theirs, text: 'In the shed' }]);
});
