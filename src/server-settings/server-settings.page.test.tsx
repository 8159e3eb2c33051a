/*
 * Runs the server settings in a browser page against a test backend that can be told to hold back
 * answers. Each test opens its own workspace, where `rpc` acts as ann, whose page is shown, and
 * `bob` acts as a second person from outside. What bob or the backend changes reaches the page
 * after a while, so most checks wait for it. The checks that something is absent by `query()` look
 * once and don't wait, so they stand after a step that was waited for.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { rpc } from '#src/lib/backend/link.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { hold, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

test('who is banned is out, and comes back once that is taken back', async () => {
  const { bob, serverId } = await openWorkspace({ channels: ['water'] });
  // Made before the ban, so that the same code can be tried while bob is banned and again once he
  // is not.
  const code = await rpc.invites.create({ serverId });
  const servers = async () => (await bob.servers.list()).map(({ name }) => name);
  await press(page.getByRole('log'));
  openSettings('server-people');

  // The links stand above the members, and move them down.
  await expect.element(page.getByRole('button', { name: 'Revoke all' })).toBeVisible();
  // A locator looks its element up on each use, so this one also finds the new button after bob
  // has left and come back.
  const menu = page.getByRole('button', { name: 'Moderate bob' });
  // Stops with the reason field in focus and confirms nothing, so one round can be given up and
  // the next carried through.
  const ban = async () => {
    await press(menu);
    await press(page.getByRole('menuitem', { name: 'Ban' }));
    await expect.element(page.getByPlaceholder('Reason (optional)')).toHaveFocus();
  };
  await ban();
  await pressKeys('Escape');
  // Giving up has to put the focus back on the button that opened the menu, and leave no dialog
  // behind.
  await expect.element(menu).toHaveFocus();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  await ban();
  // BanMember trims the spaces around these words before it sends them.
  await type('  Took the boat ');
  await press(page.getByRole('button', { name: 'Ban', exact: true }));
  await expect.element(page.getByText('Took the boat', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  // A ban does two things: it puts bob out of the server, and it stops an invite that is otherwise
  // still good from letting him back in.
  expect(await servers()).not.toContain('Rowing');
  await expect(bob.invites.join({ code })).rejects.toThrow();

  await press(page.getByRole('button', { name: 'Unban bob' }));
  await expect.element(page.getByText('Banned — 1')).not.toBeInTheDocument();
  // The same code works again, which shows that the ban was what stood in the way and not the
  // link.
  await bob.invites.join({ code });
  await expect.element(menu).toBeVisible();

  const { id: memberId = '' } = (await bob.users.current()) ?? {};
  // Set by a request and not through the menu, since only taking it back is tried on the page.
  await rpc.members.timeout({ serverId, memberId, minutes: 5 });
  const badge = page.getByText('Timed out', { exact: true });
  await expect.element(badge).toBeVisible();
  await press(menu);
  await press(page.getByRole('menuitem', { name: 'Remove timeout' }));
  await expect.element(badge).not.toBeInTheDocument();
});

test('a server goes only after a held button and its typed name', async () => {
  await openWorkspace({ channels: ['water'] });
  openSettings('server');
  // The press is kept up until the dialog stands. Its button starts out disabled because the name
  // has not been typed yet.
  const held = await hold(page.getByRole('button', { name: 'Hold to delete' }));
  const confirm = page.getByRole('button', { name: 'Delete forever' });
  await expect.element(confirm).toBeDisabled();
  await held.release();
  // The field's placeholder is the name to be typed, which is how it is found here.
  await press(page.getByPlaceholder('Rowing'));
  await type('Rowing');
  await press(confirm);
  await expect
    .poll(async () => (await rpc.servers.list()).map(({ name }) => name))
    .not.toContain('Rowing');
  // Whoever deletes a server knows that it is gone, so the notice for people who lost one must not
  // appear.
  expect(page.getByText("You're no longer in").query()).toBeNull();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('each choice makes a link of its own, and a late one for another choice never shows', async () => {
  const { backend, bob, serverId } = await openWorkspace({ channels: ['water'] });
  offer('invitePeople')?.();
  const link = page.getByRole('textbox', { name: 'Invite link' });
  await expect.element(link).toBeVisible();
  const first = (link.element() as HTMLInputElement).value;

  // Holds a single request, the one for '1 use'. The one for '5 uses' passes it and fills the
  // field, so the late answer to the first choice comes in after the second link is already
  // showing.
  await backend.misbehave({ to: 'invites.create', how: 'hold', times: 1 });
  for (const use of ['1 use', '5 uses']) {
    await press(page.getByRole('combobox', { name: 'Use limit' }));
    await pressKeys('Home');
    await press(page.getByRole('option', { name: use, exact: true }));
  }
  await expect.element(link).toBeVisible();
  const second = (link.element() as HTMLInputElement).value;
  await backend.behave();
  expect(second).not.toBe(first);
  // The code is what follows '/i/', so a link ending in '/i/abc' gives 'abc'.
  const code = second.split('/i/')[1] ?? '';
  expect(await bob.invites.preview({ code })).toMatchObject({ name: 'Rowing' });
  // The held answer has been let go by now, and the field must still show the link of the later
  // choice.
  expect(link.element()).toHaveValue(second);

  await press(page.getByRole('combobox', { name: 'Link ends' }));
  await press(page.getByRole('option', { name: 'No end' }));
  // Changing the end keeps the limit picked before: the new link has no expiry and still five
  // uses.
  await expect
    .poll(() => rpc.invites.list({ serverId }))
    .toContainEqual(expect.objectContaining({ expiresAt: null, maxUses: 5 }));
});

test('who holds one right alone finds what it is for, for as long as they hold it', async () => {
  const { ann, bob } = await openWorkspace();
  // Bob makes the server, so ann joins as a plain member and holds none of these rights through
  // ownership.
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  location.hash = `/channels/${serverId}`;
  openSettings('server-people');
  // `as const` keeps each permission as its literal type, where a plain array would widen it to
  // string.
  for (const [permission, itsPage, action] of [
    ['can_manage_invites', 'People', 'Revoke all'],
    ['can_manage_emoji', 'Emoji', 'Add emoji'],
    ['can_manage_github', 'Connections', 'Connect'],
    ['can_manage_connectors', 'Connections', 'Add connector'],
    ['can_view_audit_log', 'Audit log', 'Download CSV'],
  ] as const) {
    // The subject names one person and not a role, so ann alone gains the right.
    const grant = { serverId, permission, subject: `user:${ann.id}` };
    await bob.members.grantPermission(grant);
    const button = page.getByRole('button', { name: action, exact: true });
    await press(page.getByRole('button', { name: itsPage, exact: true }));
    await expect.element(button).toBeVisible();
    // Taken back within the same round, so the next permission is tried without the help of this
    // one.
    await bob.members.revokePermission(grant);
    await expect.element(button).not.toBeInTheDocument();
  }
  // Checked after the loop, when the last right is gone too and the page it opened can no longer
  // be shown.
  await expect.element(notice('You no longer have access to that page.')).toBeVisible();
});

test('a server is offered only to somebody who is still there', async () => {
  const { bob, serverId } = await openWorkspace({ channels: ['water'] });
  openSettings('server');
  const choice = page.getByRole('combobox', { name: 'New owner' });
  const offers = page.getByRole('button', { name: 'Offer', exact: true });
  await press(choice);
  await press(page.getByRole('option', { name: 'bob' }));
  await expect.element(offers).toBeEnabled();
  // Bob leaves after he was picked, so the choice already made has to be undone as well. With the
  // viewer left out of the candidates, nobody remains.
  await bob.members.remove({ serverId, memberId: (await bob.users.current()).id });
  await expect.element(choice).toHaveTextContent('Nobody to pick');
  await expect.element(offers).toBeDisabled();
});

test('the search knows the words that people use', async () => {
  await openWorkspace({ channels: ['water'] });
  openSettings('server');
  const field = page.getByRole('searchbox', { name: 'Search settings' });
  await expect.element(field).toBeVisible();
  // Gathers the words that find nothing, so a failure names all of them and not just the first.
  const lost: string[] = [];
  for (const word of 'rules public private cancel invoice subscription top-up unban'.split(' ')) {
    await field.fill(word);
    // Waits until the field holds the new word before looking for the line that says nothing was
    // found.
    await expect.element(field).toHaveValue(word);
    if (page.getByText(`Nothing for "${word}"`).query()) lost.push(word);
  }
  expect(lost).toEqual([]);
  await field.fill('rules');
  // Matches the start only, as the button may hold more text than the label.
  await press(page.getByRole('button', { name: /^Rules/ }));
  const rules = page.getByRole('textbox', { name: 'Rules' });
  await expect.element(rules).toHaveFocus();
  await expect.element(rules).toBeInViewport();
});

test("an admin's search leads to nothing that is the owner's", async () => {
  const { ann, bob } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  await bob.members.setRole({ serverId, memberId: ann.id, role: 'admin', on: true });
  location.hash = `/channels/${serverId}`;
  // The server has to be open before its settings are, since the sections are chosen by what the
  // place holds.
  await expect.element(page.getByRole('button', { name: 'Rowing' })).toBeVisible();
  openSettings('server');
  await press(page.getByRole('searchbox', { name: 'Search settings' }));
  await type('server');
  await expect.element(page.getByRole('button', { name: /^Server name/ })).toBeVisible();
  // The row for the name shows that the results are in, so a missing row for deletion means that
  // it was left out for an admin, not that it is late.
  expect(page.getByRole('button', { name: /^Delete this server/ }).query()).toBeNull();
});

test('a banner lies over the channels, and a picture that nobody could see is refused', async () => {
  const { backend } = await openWorkspace({ channels: ['water'] });
  openSettings('server');
  const choose = async (which: string, content: BlobPart) => {
    await expect.element(page.getByRole('button', { name: `Upload ${which}` })).toBeVisible();
    // A script can't set a file input by path, so a DataTransfer supplies the list of files.
    // Assigning it fires no event, and the change has to be dispatched by hand.
    const chooser = document.querySelector<HTMLInputElement>(`[data-setting="${which}"] input`);
    const chosen = new DataTransfer();
    chosen.items.add(new File([content], 'picture.png', { type: 'image/png' }));
    if (chooser) chooser.files = chosen.files;
    chooser?.dispatchEvent(new Event('change', { bubbles: true }));
  };
  // Plain text under a picture's name and type, so only a look at the content can tell that it is
  // no picture.
  await choose('Server icon', 'no picture');
  await expect.element(notice("This picture can't be shown.")).toBeVisible();

  const canvas = new OffscreenCanvas(8, 8);
  canvas.getContext('2d')?.fillRect(0, 0, 8, 8);
  // Holds the upload long enough for 'Uploading…' to be seen; otherwise it could be over before
  // the check.
  await backend.misbehave({ to: '/api/uploads', how: 'hold', times: 1 });
  await choose('Banner', await canvas.convertToBlob());
  await expect.element(page.getByText('Uploading…')).toBeVisible();
  await backend.behave();
  await expect.element(page.getByRole('button', { name: 'Remove Banner' })).toBeVisible();
  // The refused file must not have left an icon behind.
  expect(page.getByRole('button', { name: 'Remove Server icon' }).query()).toBeNull();
  closeSettings();
  const banner = () => document.querySelector('header img');
  await expect.poll(banner).not.toBeNull();
  const { x = 0, bottom = 0 } = banner()?.getBoundingClientRect() ?? {};
  // elementFromPoint gives the topmost element at a spot, here 20 pixels in from the banner's left
  // edge and 20 above its bottom. With the left edge at 0 and the bottom at 120 that is the point
  // (20, 100). Anything lying over the banner there would be returned in its place.
  await expect.poll(() => document.elementFromPoint(x + 20, bottom - 20)).toBe(banner());
});
