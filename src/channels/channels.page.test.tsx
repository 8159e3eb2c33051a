/*
 * Runs the whole workspace in a browser against a test backend and checks what people can do to
 * channels: make, order, rename, mute, restrict and delete them. Most tests act by gesture, then
 * poll until the page, the state of the app or the backend shows the result. Refusals are planned
 * with `misbehave` before the gesture that meets them, and slow answers are made with
 * `holdRequests`. A second person acts through a client of their own where rights or simultaneous
 * changes matter.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { createRpc } from '#realtime/rpc.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { holdRequests } from '#src/testing/hold-requests.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { untilCalm } from '#src/testing/watch-renders.ts';
import { getPrefs } from '#src/voice-prefs.ts';
import { getPlace } from '#src/workspace/place.ts';
import { drag, holdKey, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * The backend's answer when it is told to refuse. The message is what the notice on the page has
 * to say.
 */
const REFUSED = { status: 403, code: 'FORBIDDEN', message: 'Not today.' };

/**
 * Looks only among the text channels, since the header of the open channel has a button with the
 * same name. A channel in a category isn't found by this.
 */
const row = (name: string) =>
  page.getByRole('region', { name: 'Text channels' }).getByRole('button', { name, exact: true });
/**
 * The name needn't match exactly, so an item is also found when it carries more text, such as the
 * time until which a channel is muted.
 */
const item = (name: string) => page.getByRole('menuitem', { name });
/** All but the cards, and the voice channel that each server begins with. */
const shown = () =>
  [...document.querySelectorAll('[data-sidebar="menu-button"]')]
    .map((each) => each.textContent)
    .filter((name) => name !== 'Lounge' && name !== 'Cards');
/** As the next frame shows them: before it is drawn, a row may still be on its way into its place. */
const drawnPlaces = (...elements: Element[]) =>
  new Promise<Map<Element, DOMRectReadOnly>>((resolve) => {
    // The observer reports once layout is done, without forcing it early, and its first report has
    // all the elements in it. It is let go at once, so each call measures a single frame.
    const observer = new IntersectionObserver((entries) => {
      observer.disconnect();
      resolve(new Map(entries.map((entry) => [entry.target, entry.boundingClientRect])));
    });
    for (const element of elements) observer.observe(element);
  });
const title = (name: string) =>
  page.getByRole('main').getByRole('heading', { name, exact: true, level: 1 });

// Begins at the server's menu and never uses the pointer, so each step also checks where the focus
// has gone.
test('a category begins with its first channel, by keyboard alone', async () => {
  await openWorkspace({ channels: ['boats'] });
  (await page.getByRole('button', { name: 'Rowing' }).findElement()).focus();
  await pressKeys('Enter');
  await expect.element(item('Create category')).toBeVisible();
  // Letters typed in an open menu lead to the item that begins with them, so Enter then chooses
  // "Create category".
  await type('create cat');
  await pressKeys('Enter');
  await expect.element(page.getByRole('textbox', { name: 'Create category' })).toHaveFocus();
  await type('Tides');
  await pressKeys('Enter');
  // A category exists only through the channels that name it, so naming it leads straight to the
  // field for its first channel.
  await expect
    .element(page.getByRole('textbox', { name: 'Create a channel in Tides' }))
    .toHaveFocus();
  await type('tables');
  await pressKeys('Enter');

  await expect.element(title('tables')).toBeVisible();
  await expect.poll(shown).toEqual(['general', 'boats', 'tables']);
  // The list shows the same order with or without a category, so the state has to confirm that the
  // channel is in it.
  await expect.poll(() => getPlace().channel).toMatchObject({ name: 'tables', category: 'Tides' });
});

// Goes through menu and mouse in turn, each from the order that the step before has left.
test('rows are put in order by menu and by dragging, and snap back when that is refused', async () => {
  const { backend } = await openWorkspace({ channels: ['boats', 'oars'] });
  await press(row('oars'), { button: 'right' });
  await press(item('Move up'));
  await expect.poll(shown).toEqual(['general', 'oars', 'boats']);

  // Rows glide to their new places, and are taken hold of where they rest.
  await untilCalm();
  // From general, oars, boats: the last row is dragged over the first and ends up before it, while
  // the other two keep their order.
  await drag(row('boats'), row('general'), { steps: 20 });
  await expect.poll(shown).toEqual(['boats', 'general', 'oars']);
  // The page shows a new order before it is saved, so the backend itself is asked whether the drop
  // has reached it.
  await expect
    .poll(
      async () => (await rpc.servers.get({ serverId: getPlace().sid ?? '' }))?.channels[0]?.name,
    )
    .toBe('boats');

  // Two moves down take the first row to the end: boats, general, oars becomes general, boats,
  // oars, and then general, oars, boats.
  for (const after of [
    ['general', 'boats', 'oars'],
    ['general', 'oars', 'boats'],
  ]) {
    await press(row('boats'), { button: 'right' });
    await press(item('Move down'));
    await expect.poll(shown).toEqual(after);
  }

  // The drag would put boats first again. As the backend refuses, the order from before it has to
  // return.
  await backend.misbehave({ to: 'channels.reorder', how: REFUSED });
  await drag(row('boats'), row('general'), { steps: 20 });
  await expect.element(notice('Not today.')).toBeVisible();
  await expect.poll(shown).toEqual(['general', 'oars', 'boats']);
});

// Both moves are made while the first request is still held. The second one has to start from the
// order on the page, not from the one the backend knows.
test('what is moved before the backend has heard of an earlier move stands where it was put', async () => {
  await openWorkspace({ channels: ['boats', 'oars'] });
  const release = holdRequests('channels.reorder');
  // Up and down again ends in the first order, so an answer to the first move that was shown late
  // would be noticed.
  for (const [way, after] of [
    ['Move up', ['boats', 'general', 'oars']],
    ['Move down', ['general', 'boats', 'oars']],
  ] as const) {
    await press(row('boats'), { button: 'right' });
    await press(item(way));
    await expect.poll(shown).toEqual(after);
  }
  release();
  await untilCalm();
  // Checked once and after things are calm. The order is already right when the requests are let
  // go, so polling would pass before an answer could disturb it.
  expect(shown()).toEqual(['general', 'boats', 'oars']);
});

// A row added to the text channels pushes down the group below. Heading and row of that group have
// to move together, or the row would stand over the heading for some frames.
test('a new channel makes room at once, and no row stands over a heading meanwhile', async () => {
  const { serverId } = await openWorkspace({ channels: ['boats'] });
  const voices = page.getByRole('region', { name: 'Voice channels' });
  const heading = voices.getByRole('heading').element();
  const lounge = voices.getByRole('button', { name: 'Lounge', exact: true }).element();
  // The distance from the bottom of the heading to the top of the first row below it, both taken
  // in the same frame.
  const gap = async () => {
    const drawn = await drawnPlaces(heading, lounge);
    return (drawn.get(lounge)?.top ?? 0) - (drawn.get(heading)?.bottom ?? 0);
  };
  // The distance at rest, with which all later frames are compared.
  const whole = await gap();
  // Right after the window has changed its size nothing glides anyway.
  await untilCalm();

  await rpc.channels.create({ serverId, name: 'oars', type: 'text' });
  const gaps = new Set<number>();
  // Counts only frames in which the new row is there, and goes on for five of them. Those before
  // are measured too, so the moment of its arrival isn't missed.
  for (let shownFor = 0; shownFor < 5; shownFor += row('oars').query() ? 1 : 0) {
    gaps.add(await gap());
  }
  // A set keeps each distance once, so a single frame that differs would add a second entry.
  expect([...gaps]).toEqual([whole]);
});

// The refusal holds for one request only, so the same name goes through at the second try.
test('a name that was refused returns, and can be tried again', async () => {
  const { backend } = await openWorkspace({ channels: ['boats'] });
  await press(row('boats'));
  await backend.misbehave({ to: 'channels.rename', how: REFUSED, times: 1 });
  // A second press on the name opens the field. The button is looked for in `main`, as the row in
  // the list has the same name.
  await press(page.getByRole('main').getByRole('button', { name: 'boats' }), { times: 2 });
  await type('ships');
  await pressKeys('Enter');
  const again = page.getByRole('button', { name: 'Try again' });
  await expect.element(again).toBeVisible();
  // The row has to show the old name again before the retry, or the last check could pass on a
  // name that was never taken back.
  await expect.poll(shown).toEqual(['general', 'boats']);
  // By key: the notice is still on its way in.
  (await again.findElement()).focus();
  await pressKeys('Enter');
  await expect.poll(shown).toEqual(['general', 'ships']);
});

// What was typed has to outlive the dialog when saving fails, and to be cleared away when it
// succeeds.
test('a topic that was refused waits in its dialog, and nowhere once it is saved', async () => {
  const { backend } = await openWorkspace({ channels: ['boats'] });
  const field = page.getByRole('textbox', { name: 'Topic of #boats' });
  // Searches all drafts for the text itself, so it holds wherever among them the topic is kept.
  const waits = () => JSON.stringify(getPrefs().drafts).includes('Afloat');
  async function open() {
    await press(row('boats'), { button: 'right' });
    await press(item('Add a topic'));
    await expect.element(field).toHaveFocus();
  }
  await backend.misbehave({ to: 'channels.setTopic', how: REFUSED, times: 1 });
  await open();
  await type('Afloat');
  await pressKeys('Enter');
  await expect.element(notice('Not today.')).toBeVisible();
  await expect.poll(waits).toBe(true);
  // The dialog closes in spite of the refusal; the text is found again only by opening it anew.
  await expect.element(field).not.toBeInTheDocument();
  await open();
  await expect.element(field).toHaveValue('Afloat');
  await pressKeys('Enter');
  const topic = () => getPlace().server?.channels.find(({ name }) => name === 'boats')?.topic;
  await expect.poll(topic).toBe('Afloat');
  // The draft may go a moment after the topic is saved, so this is polled as well.
  await expect.poll(waits).toBe(false);
});

test('a name that is no other one closes its field, and so does leaving it empty', async () => {
  await openWorkspace({ channels: ['boats'] });
  const heading = page.getByRole('main').getByRole('button', { name: 'general', exact: true });
  const field = page.getByRole('textbox', { name: 'Channel name' });
  // Two ways out that rename nothing: a space at the end, which is trimmed away before Enter is
  // judged, and an emptied field that loses the focus to the composer.
  for (const leave of [
    () => pressKeys('End', 'Space', 'Enter'),
    async () => {
      await pressKeys('Delete');
      await press(page.getByRole('textbox', { name: 'Message #general' }));
    },
  ]) {
    await press(heading, { times: 2 });
    await expect.element(field).toHaveFocus();
    await leave();
    await expect.element(field).not.toBeInTheDocument();
    await expect.element(heading).toBeVisible();
  }
});

// Deleting one's own open channel must not look like losing it to somebody else, which is what the
// words "is gone" would tell.
test('who deletes the open channel is led on, without being told that it is gone', async () => {
  await openWorkspace({ channels: ['boats'] });
  await press(row('boats'));
  await press(page.getByRole('button', { name: 'Channel options' }));
  await press(item('Delete channel'));
  (await page.getByRole('button', { name: 'Hold to delete channel' }).findElement()).focus();
  // The key stays down until the next channel shows, as the deletion comes from holding it.
  // Releasing it afterwards must not set off anything in the new channel.
  const release = await holdKey('Enter');
  await expect.element(title('general')).toBeVisible();
  await release();
  // Asked just once, after the new channel is there. Waiting for its absence would also pass if
  // the notice had shown and gone.
  expect(page.getByText(/is gone/).query()).toBeNull();
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toHaveFocus();
});

/**
 * Each right is tried alone, so neither can lean on the other.
 */
const KEEPERS = ['can_manage_channels', 'can_manage_server'] as const;
test.each(KEEPERS)('%s alone makes, renames and deletes channels, also voice', async (right) => {
  const { ann, bob } = await openWorkspace();
  // The server belongs to the other person. In one of their own, people would have every right
  // already, and the grant would prove nothing.
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  const subject = `user:${ann.id}`;
  await bob.members.grantPermission({ serverId, permission: right, subject });
  location.hash = `/channels/${serverId}`;
  await press(page.getByRole('button', { name: 'Rowing', exact: true }));
  await press(item('Create channel'));
  await expect.element(page.getByRole('textbox', { name: 'Create channel' })).toHaveFocus();
  await type('boats');
  await pressKeys('Enter');
  await expect.element(title('boats')).toBeVisible();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  // Looks through the whole navigation, because the voice channel isn't among the text channels
  // that `row` searches.
  const named = (name: string) =>
    page.getByRole('navigation').getByRole('button', { name, exact: true });
  await press(named('Lounge'), { button: 'right' });
  await press(item('Rename channel'));
  await expect.element(page.getByRole('textbox', { name: 'Rename channel' })).toHaveFocus();
  await pressKeys('Control+a');
  await type('Jetty');
  await pressKeys('Enter');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  // The voice channel is deleted from the menu of its row, the text channel from its header, as
  // these are the places that offer it to both rights.
  for (const [name, openMenu] of [
    ['Jetty', () => press(named('Jetty'), { button: 'right' })],
    ['boats', () => press(page.getByRole('button', { name: 'Channel options' }))],
  ] as const) {
    await openMenu();
    await press(item('Delete channel'));
    (await page.getByRole('button', { name: 'Hold to delete channel' }).findElement()).focus();
    const release = await holdKey('Enter');
    await expect.element(named(name)).not.toBeInTheDocument();
    await release();
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  }
});

// Muting, unmuting and muting again checks that the menu offers the opposite each time.
test('a muted channel says until when, and isn’t muted any more once that is over', async () => {
  await openWorkspace({ channels: ['oars'] });
  const openMenu = async () => {
    await press(row('oars'), { button: 'right' });
    await press(item('Notifications'));
  };
  for (const choice of ['Mute for 15 minutes', 'Unmute channel', 'Mute for 15 minutes']) {
    await openMenu();
    await press(item(choice));
    // The next round opens the menu anew, which has to wait until this one has closed.
    await expect.element(item('Notifications')).not.toBeInTheDocument();
  }
  await openMenu();
  await expect.element(item('Unmute channel')).toHaveTextContent('Muted until');
  // Each press closes one menu, if it doesn't come while another one is closing.
  await expect
    .poll(async () => {
      await pressKeys('Escape');
      return item('Notifications').query();
    })
    .toBeNull();

  // Only the clock is moved, by 16 minutes where the mute lasts 15. Real timers go on, as polling
  // and the page need them. The clock is put back even if the test fails.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 16 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
  await openMenu();
  // The offer to mute again is the sign that the old mute no longer counts.
  await expect.element(item('Mute for 15 minutes')).toBeVisible();
});

// The result of each change is read through the other person's client, which proves that it was
// saved and not just shown.
test('everything about a channel is changed by keyboard alone, and others have it at once', async () => {
  const { backend, bob, idOf, serverId } = await openWorkspace({ channels: ['boats', 'oars'] });
  const channelId = idOf('boats');
  const seen = async () =>
    (await bob.servers.get({ serverId }))?.channels.find(({ _id }) => _id === channelId);
  // `downwards` counts from "Notifications", which has the focus first: 2 is the topic, 3 slow
  // mode, 4 the category, 5 who can see it, and 6 "Move up". An item added to the menu shifts
  // these numbers.
  async function choose(name: string, downwards: number) {
    // Also in a category.
    page.getByRole('navigation').getByRole('button', { name, exact: true }).element().focus();
    await pressKeys('Shift+F10');
    await expect.element(item('Notifications')).toHaveFocus();
    await pressKeys(...Array(downwards).fill('ArrowDown'), 'Enter');
  }
  // A menu can't be opened well over a dialog that is still closing, so each change waits for it
  // to be gone.
  const settled = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // The button beside it is no part of its name.
  await expect.element(page.getByRole('heading', { name: 'Projects', exact: true })).toBeVisible();

  await choose('boats', 2);
  await expect.element(page.getByRole('textbox', { name: 'Topic of #boats' })).toHaveFocus();
  await type('Where they lie');
  await pressKeys('Enter');
  await expect.poll(seen).toMatchObject({ topic: 'Where they lie' });
  await settled();

  await choose('boats', 3);
  await expect.element(page.getByRole('button', { name: 'Off' })).toHaveFocus();
  // One refusal, then Enter again: the dialog has to stay open with choice and focus as they were.
  await backend.misbehave({ to: 'channels.setSlowMode', how: REFUSED, times: 1 });
  await pressKeys('Tab', 'Tab', 'Enter');
  await expect.element(notice('Not today.')).toBeVisible();
  await pressKeys('Enter');
  await expect.poll(seen).toMatchObject({ slow_seconds: 10 });
  await settled();

  await choose('boats', 4);
  await expect.element(page.getByRole('combobox', { name: /category/ })).toHaveFocus();
  // The notice before may still show.
  const how = { ...REFUSED, message: 'Not there.' };
  await backend.misbehave({ to: 'channels.setCategory', how, times: 1 });
  await type('Tides');
  await pressKeys('Enter');
  await expect.element(notice('Not there.')).toBeVisible();
  await pressKeys('Enter');
  await expect.poll(seen).toMatchObject({ category: 'Tides' });
  await settled();
  // The row begins anew there, and so does the menu on it.
  const tides = page.getByRole('navigation').getByRole('button', { name: 'Tides' });
  await expect.element(tides).toBeVisible();

  // The category ends with its only channel, so its heading has to go from the navigation too.
  await choose('boats', 4);
  await press(page.getByRole('option', { name: 'Take it out of Tides' }));
  await expect.poll(seen).toMatchObject({ category: '' });
  await settled();
  await expect.element(tides).not.toBeInTheDocument();

  await choose('boats', 5);
  await press(page.getByRole('radio', { name: 'Chosen people' }));
  // An option pressed twice is no longer picked. The role is thus taken out again, and one person
  // is left as the only viewer.
  for (const who of ['bob', 'Moderators', 'Moderators']) {
    await press(page.getByRole('option', { name: who }));
  }
  await press(page.getByRole('button', { name: 'Save' }));
  await expect
    .poll(seen)
    .toMatchObject({ private: true, viewers: [expect.stringMatching(/^user:/)] });
  await expect.element(page.getByRole('img', { name: 'Private' })).toBeVisible();
  await settled();

  // The last item of the walk moves the row above the one before it, and shows that ordering works
  // by key as well.
  await choose('oars', 6);
  await expect.poll(shown).toEqual(['general', 'oars', 'boats']);
});

// The welcome steps follow the rights while the page is open: the step goes when the right is
// revoked and returns when it is granted, without a reload.
test('a server offers the first steps that somebody may take, also once that changes', async () => {
  const { bob } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  await rpc.invites.join({ code: await bob.invites.create({ serverId }) });
  location.hash = `/channels/${serverId}`;
  const step = page.getByRole('log').getByRole('button', { name: /^Start a project/ });
  await expect.element(step).toBeVisible();
  // The right is taken from all members at once and not from one person, so it reaches the one who
  // looks on as a member.
  const subject = `server:${serverId}#member`;
  const create = { serverId, permission: 'can_create_projects', subject } as const;
  await bob.members.revokePermission(create);
  await expect.element(step).not.toBeInTheDocument();
  await bob.members.grantPermission(create);
  await expect.element(step).toBeVisible();
});

test('who may see a channel is changed by two at once, and each finds what the other did', async () => {
  const { backend, bob, serverId, idOf } = await openWorkspace({ channels: ['keys'] });
  const { id: bobId } = await bob.users.current();
  // The other person needs a role that lets them change the access, as both sides edit it here.
  await rpc.members.setRole({ serverId, memberId: bobId, role: 'admin', on: true });
  const cleo = await backend.newPerson('cleo');
  const dan = await backend.newPerson('dan');
  const code = await rpc.invites.create({ serverId });
  for (const { address } of [cleo, dan]) {
    await createRpc({ baseUrl: address }).invites.join({ code });
  }
  await press(row('keys'), { button: 'right' });
  await press(item('Who can see this'));
  const dialog = page.getByRole('dialog', { name: 'Who can see #keys' });
  await expect.element(dialog.getByText('Everyone in the server')).toBeVisible();

  const viewers = [`user:${cleo.id}`];
  // The access changes while the dialog is already open with its earlier state.
  await bob.channels.setAccess({ serverId, channelId: idOf('keys'), private: true, viewers });
  // Waiting for this count makes sure that the dialog has taken up the other's choice before
  // anything is added to it.
  await expect.element(dialog.getByText('1 picked')).toBeVisible();
  await press(dialog.getByRole('option', { name: 'dan' }));
  await press(dialog.getByRole('button', { name: 'Save' }));
  const keys = () => getPlace().server?.channels.find(({ name }) => name === 'keys');
  // Both viewers have to be in the list: saving adds to what the other has chosen and doesn't
  // replace it.
  await expect.poll(keys).toMatchObject({ private: true, viewers: [...viewers, `user:${dan.id}`] });
});
