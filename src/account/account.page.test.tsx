/*
 * Drives the account settings, the account bars and the ways out of a guest's account in a real
 * browser. Tests open a workspace, press and type as a person would, then check what the page
 * shows and, in several cases, what rpc reads back from the backend. Several of them stage a
 * failure with misbehave first, to show that nothing typed is lost or that the next try gets
 * through.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { LeaveGuest } from '#src/account/leave-guest.tsx';
import { rpc } from '#src/lib/backend/link.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { setSidePanel, sidePanel } from '#src/workspace/side-panel.ts';
import { createPhoto } from '#weftkit/core/foundation/image/testing/photo.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const field = (name: string) => page.getByRole('textbox', { name });
/**
 * The text is matched as a part, so 'As told' also finds 'As told: BUSY', and a check that it is
 * absent covers both.
 */
const alert = (hasText: string) => page.getByRole('alert').filter({ hasText });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('what is typed about oneself stays until it is saved, and a status goes when it should', async () => {
  const { backend } = await openWorkspace();
  openSettings('account');
  await backend.misbehave({ to: 'users.setProfile', how: { status: 503, code: 'BUSY' } });
  await press(field('Display name'));
  await type('Ann of the Saw');
  await pressKeys('Enter');
  await expect.element(alert('As told: BUSY')).toBeVisible();
  await expect.element(field('Display name')).toHaveValue('Ann of the Saw');

  await backend.behave();
  await press(field('Display name'));
  // Nothing is typed anew: Enter sends the name that the refused save left in the field.
  await pressKeys('Enter');
  await expect.element(page.getByText('Saved')).toBeVisible();
  await expect.element(alert('As told')).not.toBeInTheDocument();

  await press(field('Custom status'));
  await type('Sharpening');
  await pressKeys('Enter');
  await press(page.getByRole('combobox', { name: 'Clear after' }));
  await press(page.getByRole('option', { name: '1 hour' }));
  await expect.element(page.getByText(/^Clears at /)).toBeVisible();
  const me = await rpc.users.current();
  expect(me).toMatchObject({ display: 'Ann of the Saw', custom: 'Sharpening' });
  // An hour is 3,600,000 ms, so 100 seconds may pass between the choice and this line before the
  // check fails.
  expect(me.customUntil - Date.now()).toBeGreaterThan(3_500_000);

  // The time has to outlast the closed settings, and can then be taken back without typing the
  // status again.
  closeSettings();
  openSettings('profile');
  await expect.element(page.getByText(/^Clears at /)).toBeVisible();
  await press(page.getByRole('combobox', { name: 'Clear after' }));
  await press(page.getByRole('option', { name: "Don't clear" }));
  await expect.element(page.getByText(/^Clears at /)).not.toBeInTheDocument();
});

test('what closing the settings would have saved is told of when it fails', async () => {
  const { backend } = await openWorkspace();
  openSettings('profile');
  await backend.misbehave({ to: 'users.setProfile', how: { status: 503, code: 'BUSY' } });
  await press(field('Display name'));
  await type('Ann of the Saw');
  // Escape stands in for Enter here, so the save happens on the way out. The field is gone by the
  // time it fails, and the failure has to show as a notice instead.
  await pressKeys('Escape');
  await expect.element(field('Display name')).not.toBeInTheDocument();
  await expect.element(notice('As told: BUSY')).toBeVisible();
});

test.each([
  // It could move, so it isn't framed.
  { name: 'gif', framed: false },
  { name: 'png', framed: true },
])('a $name that got lost on its way is told of, and the next try brings it', async (photo) => {
  const { backend } = await openWorkspace();
  openSettings('profile');
  await expect.element(button('Upload photo')).toBeVisible();
  const gif = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';
  const data = await (await fetch(photo.framed ? await createPhoto() : gif)).blob();
  const choose = () => {
    const chooser = document.querySelector<HTMLInputElement>('[role=dialog] input[type=file]');
    // A FileList can't be constructed directly, but a DataTransfer yields one that the input
    // accepts. Setting files fires no event, so the change is dispatched by hand.
    const chosen = new DataTransfer();
    chosen.items.add(new File([data], `me.${photo.name}`, { type: `image/${photo.name}` }));
    if (chooser) chooser.files = chosen.files;
    chooser?.dispatchEvent(new Event('change', { bubbles: true }));
  };
  // A gif is sent as soon as it is chosen, so trying again means choosing again. A png is chosen
  // once, and each try is a press on 'Use photo', which has to be still there after the failure.
  const send = photo.framed ? () => press(button('Use photo')) : choose;
  if (photo.framed) choose();
  await backend.misbehave({ to: '/api/uploads', how: 'drop', times: 1 });
  await send();
  // More than one alert may carry the text, and a locator that matches several would fail the
  // check.
  await expect.element(alert('Upload failed').last()).toBeVisible();
  expect((await rpc.users.current()).avatar).toBe('');
  await send();
  await expect.element(button('Remove')).toBeVisible();
  await expect.element(alert('Upload failed')).not.toBeInTheDocument();
});

test('a switch shows what was changed last, here or on another device', async () => {
  await openWorkspace();
  openSettings('profile', 'dm-public');
  const letsWrite = page.getByRole('switch', { name: /^Let people from public servers/ });
  await press(letsWrite);
  await expect.element(letsWrite).not.toBeChecked();
  // Waits until the press has reached the backend. The write below goes past the page, as from
  // another device; if the press arrived after it, the switch would rightly end up off.
  await expect.poll(async () => (await rpc.users.current()).dmPublic).toBe(false);
  await rpc.users.setProfile({ dmPublic: true });
  await expect.element(letsWrite).toBeChecked();
});

test('deleting an account can be begun again, and names the servers to hand on first', async () => {
  const { backend } = await openWorkspace();
  await rpc.servers.create({ name: 'Rowing' });
  openSettings('profile', 'delete-account');
  // DeleteAccount asks the backend for a check as soon as it opens, and that is the one request
  // dropped here. 'Try again' sends the second, which is answered with the server created above.
  await backend.misbehave({ to: '/api/delete-account', how: 'drop', times: 1 });
  await press(button('Delete account'));
  await expect.element(alert("Can't reach Plenora.")).toBeVisible();
  await press(button('Try again'));
  await expect.element(page.getByText('You own a server: Rowing.')).toBeVisible();
  await press(button('Cancel'));
  await expect.element(page.getByText('You own a server')).not.toBeInTheDocument();
});

test('a dialog and a search go with whoever had them open', async () => {
  const { unmount, serverId: room } = await openWorkspace();
  setSidePanel({ kind: 'search', room, query: 'beans' });
  openDialog(LeaveGuest, { action: 'Sign in' });
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  // The dialog and the side panel were opened by plain calls, not from within a component, so they
  // could outlive the unmounted tree. Only a second workspace shows that they don't.
  unmount();
  await openWorkspace();
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  expect(sidePanel()).toBeUndefined();
});

test('whoever types before it is known what proves the account goes on undisturbed', async () => {
  const { backend } = await openWorkspace();
  openSettings('profile', 'delete-account');
  // While the check is held, DeleteAccount assumes a password for anybody who isn't a guest. The
  // answer that behave lets through asks for a code instead, so one field gives way to another
  // while the person is typing further down.
  await backend.misbehave({ to: '/api/delete-account', how: 'hold', times: 1 });
  await press(button('Delete account'));
  await expect.element(page.getByPlaceholder('Password')).toHaveFocus();
  await pressKeys('Tab', 'Tab');
  await type('DEL');
  await backend.behave();
  await expect.element(field('Code')).toBeVisible();
  // 'DEL' was typed before the change and 'ETE' comes after it, with no press between. They make
  // up DELETE only if the field kept both its focus and its text.
  await type('ETE');
  await expect.element(field('Type DELETE to confirm')).toHaveValue('DELETE');
  await pressKeys('Escape');
});

test('an offered server is taken in the bar above it', async () => {
  const { ann, bob } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  // Bob's invite is made first and then used by the signed-in person, so that the offer goes to a
  // member.
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  await bob.servers.offerOwnership({ serverId, memberId: ann.id });
  location.hash = `/channels/${serverId}`;
  const offer = page.getByText(/^bob offered you Rowing\./);
  await expect.element(offer).toBeVisible();

  // An offer that has run out is none, whoever comes back to the server by then.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * 86_400_000 });
  onTestFinished(() => void vi.useRealTimers());
  // Going to the friends and back opens the server anew, now with a clock eight days ahead. Only
  // Date is faked, so the timers that the page and these checks wait on keep running.
  location.hash = '/channels/dms';
  await expect.element(page.getByRole('heading', { name: 'Friends' })).toBeVisible();
  location.hash = `/channels/${serverId}`;
  // Shows that the server is open. Without this wait the offer could be missing just because
  // nothing is drawn yet.
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toBeVisible();
  await expect.element(offer).not.toBeInTheDocument();

  // Only the browser's clock was moved, so with the true time back the same offer stands again and
  // can be taken.
  vi.useRealTimers();
  location.hash = '/channels/dms';
  await expect.element(page.getByRole('heading', { name: 'Friends' })).toBeVisible();
  location.hash = `/channels/${serverId}`;
  await press(button('Take it'));
  await expect.element(page.getByText(/offered you/)).not.toBeInTheDocument();
  expect((await rpc.servers.get({ serverId }))?.server.owner_id).toBe(ann.id);
});

test('who was a guest a moment ago goes on writing', async () => {
  await openWorkspace({ guest: true, channels: ['general'] });
  await press(button('Create account'));
  for (const [name, text] of [
    ['Email', 'lena@example.com'],
    ['Username', 'Lena'],
    ['Password', 'correct horse'],
  ] as const) {
    await press(page.getByRole('dialog').getByLabelText(name, { exact: true }));
    await type(text);
  }
  await pressKeys('Enter');
  await expect.element(page.getByRole('dialog', { name: 'Verify your email' })).toBeVisible();
  await pressKeys('Escape');
  // Nothing was pressed to get here: once the dialog is closed, the focus has to be in the message
  // field by itself.
  await expect.element(field('Message #general')).toHaveFocus();
});
