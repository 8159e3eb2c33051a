/*
 * Drives the whole workspace in a browser and checks what is open, and what has the keyboard,
 * while places change or vanish. `rpc` acts as the person on screen, Ann, and `bob` as somebody
 * else whose changes reach her page from outside. Where a state between two others matters,
 * `backend.misbehave` holds one kind of call, and `backend.behave` lets it go. The awaited
 * expectations on elements retry until they hold, so they also keep the next act from coming too
 * early.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { openConversation } from '#src/conversations/open-conversation.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { invitePeople } from '#src/servers/invite-people.tsx';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { openPath, openPlace } from '#src/workspace/open-place.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * Only a first-level heading in the main pane counts, so the same name in the channel list can't
 * pass for it.
 */
const title = (name: string) =>
  page.getByRole('main').getByRole('heading', { name, exact: true, level: 1 });

test('what others do to the open place leads on, and is said once', async () => {
  const { bob, ann } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  const make = (name: string) => bob.channels.create({ serverId, name, type: 'text' });
  const [boats, oars] = [await make('boats'), await make('oars')];
  // Ann joins as a plain member: Bob can hide a channel from her and remove her.
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  openPlace({ room: serverId, channelId: boats });
  await expect.element(title('boats')).toBeVisible();

  // The id stays as it is, so the open place has to follow the new name without being opened
  // again.
  await bob.channels.rename({ serverId, channelId: boats, name: 'ships' });
  await expect.element(title('ships')).toBeVisible();
  await press(page.getByRole('textbox', { name: 'Message #ships' }));
  await type('We could');

  // Nobody is named as a viewer, so the channel still exists but is gone for Ann. She lands in
  // "general", which came with the server.
  await bob.channels.setAccess({ serverId, channelId: boats, private: true, viewers: [] });
  await expect.element(title('general')).toBeVisible();
  // The notice has to use the name since the renaming, not the one under which the channel was
  // opened.
  const gone = notice('#ships is gone: it was deleted or made private');
  await expect.element(gone).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Copy what you wrote' })).toBeVisible();
  // Not the field: the rest of a sentence would go to other people.
  await expect.element(page.getByRole('log', { name: 'Messages' })).toHaveFocus();

  // The dialog is about the open server, so being removed from it has to close the dialog too.
  openPlace({ room: serverId, channelId: oars });
  invitePeople();
  const invite = page.getByRole('dialog', { name: 'Invite people to Rowing' });
  await expect.element(invite).toBeVisible();
  await bob.members.remove({ serverId, memberId: ann.id });
  await expect.element(invite).not.toBeInTheDocument();
  await expect.element(notice("You're no longer in Rowing")).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Harbour Lane Workshop' })).toBeVisible();
});

test('the member list keeps its place while the next server or conversation comes', async () => {
  // What the backend sends by itself can't be held back.
  localStorage.setItem('plenora.sync.live.queries', 'off');
  // Storage outlasts a test, and the setting would change how the later ones get their data.
  onTestFinished(() => localStorage.removeItem('plenora.sync.live.queries'));
  const { backend } = await openWorkspace();
  const { serverId } = await rpc.servers.create({ name: 'Rowing' });
  const column = page.getByRole('complementary', { name: 'Members' });
  await expect.element(column.getByText('Ines Calder')).toBeVisible();
  const widths = new Set<number>();
  // An observer reports the size once at the start and again at each change, and 0 by 0 when its
  // element leaves the page. A column that is swapped for a new one would therefore add a 0 to the
  // set.
  const observer = new ResizeObserver(([entry]) => widths.add(entry?.contentRect.width ?? 0));
  observer.observe(column.element());
  onTestFinished(() => observer.disconnect());

  // The hold has to stand before the place opens, or the request would slip through.
  await backend.misbehave({ to: 'servers.get', how: 'hold' });
  openPlace({ room: serverId });
  await expect.element(column.getByText('Ines Calder')).not.toBeInTheDocument();
  await backend.behave();
  await expect.element(column.getByText('Online — 1')).toBeVisible();

  const bob = (await rpc.dms.people()).find(({ name }) => name === 'bob');
  await backend.misbehave({ to: 'dms.list', how: 'hold' });
  // This is awaited while the list is still held, so it has to finish without it.
  await openConversation(bob?.id ?? '');
  await expect.element(column.getByText('Online — 1')).not.toBeInTheDocument();
  await backend.behave();
  await expect.element(column.getByText('bob')).toBeVisible();
  // One single width means that the same element stood there throughout. The check comes before
  // the toggle below, which takes the column away and would add a 0.
  expect([...widths]).toEqual([248]);

  const toggle = page.getByRole('button', { name: 'Members', exact: true });
  await press(toggle);
  await expect.element(column).not.toBeInTheDocument();
  await press(toggle);
  await expect.element(column).toBeVisible();
});

test('who comes in or opens a channel by mouse can write, and by key can go on through the list', async () => {
  await openWorkspace({ channels: ['boats', 'oars'] });
  const row = (name: string) =>
    page.getByRole('navigation').getByRole('button', { name, exact: true }).first();
  const field = (name: string) => page.getByRole('textbox', { name: `Message #${name}` });
  await expect.element(field('general')).toHaveFocus();
  await press(row('oars'));
  await expect.element(field('oars')).toHaveFocus();
  // Focus is set by script, since a press would already open the channel by mouse.
  row('boats').element().focus();
  await pressKeys('Enter');
  await expect.element(field('boats')).toBeVisible();
  // Focus stays on the row, so the next key goes on from there and not from the composer.
  await expect.element(row('boats')).toHaveFocus();
});

test('a link from outside leads to its channel, also where a thread lies over that', async () => {
  // 640 is below the 1099 pixels up to which `sidePanelCovers` says that the panel lies over the
  // conversation.
  const { serverId, idOf } = await openWorkspace({ channels: ['boats'], width: 640 });
  const channelId = idOf('boats');
  const messageId = await rpc.messages.send({ channelId, text: 'Who rows?' });
  openPlace({ room: serverId, channelId, thread: await rpc.threads.create({ messageId }) });
  const panel = page.getByRole('region', { name: 'Thread' });
  await expect.element(panel).toBeVisible();
  // The channel is already the open one, so only the thread over it has to give way.
  openPath(`/channels/${serverId}/${channelId}`);
  await expect.element(panel).not.toBeInTheDocument();
  await expect.element(title('boats')).toBeVisible();
});

test('who is timed out while typing keeps the draft, and reads until when', async () => {
  const { bob, ann } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Choir' });
  const channelId = (await bob.servers.get({ serverId }))?.channels[0]?._id ?? '';
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  // With `write`, the composer has the focus from the start, as for somebody in the middle of
  // typing.
  openPlace({ room: serverId, channelId }, { write: true });
  const field = page.getByRole('textbox', { name: 'Message #general' });
  await expect.element(field).toHaveFocus();
  await type('half a thought');
  await bob.members.timeout({ serverId, memberId: ann.id, minutes: 5 });
  await expect.element(page.getByText(/^You're timed out until /)).toBeVisible();
  // The field stays with its text, while the focus moves to the log so that further keys don't
  // land in it.
  await expect.element(field).toHaveTextContent('half a thought');
  await expect.element(page.getByRole('log')).toHaveFocus();
});

test('what is open has no dot, though the backend has yet to learn that it is read', async () => {
  const { backend, bob, idOf } = await openWorkspace({ channels: ['boats', 'oars'] });
  const row = (name: string) =>
    page.getByRole('navigation').getByRole('button', { name: new RegExp(name) });
  await press(row('boats').first());
  // It is never let go in this test, so the backend doesn't learn that "boats" was read.
  await backend.misbehave({ to: 'unread.markRead', how: 'hold' });
  // "boats" gets its message first. Once the dot of "oars" shows, the missing one at "boats" isn't
  // just late.
  for (const name of ['boats', 'oars']) {
    await bob.messages.send({ channelId: idOf(name), text: 'Hello' });
  }
  const dotIn = (name: string) =>
    row(name).first().element().querySelector('[data-slot="unread-dot"]');
  await expect.poll(() => dotIn('oars')).toBeTruthy();
  expect(dotIn('boats')).toBeFalsy();
});
