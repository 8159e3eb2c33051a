/*
 * Runs the whole workspace in a browser and goes through calls as a person would, by buttons, keys
 * and menus. Ann is the one at the window; the others act through their own backend clients, and
 * `comeTo` adds silent members who exist only as a session and a record of having joined. The
 * tests share one page, one `voice` and one set of preferences, so whatever a test changes there
 * has to be put back before the next. For the same reason most of them end by leaving the call,
 * and those with pretended devices restore them last.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { createRpc } from '#realtime/rpc.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { dmTarget } from '#src/calls/controller/voice-view.ts';
import { giveVoices } from '#src/calls/testing/caller.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { untilCalm } from '#src/testing/watch-renders.ts';
import { defaultPrefs, savePrefs } from '#src/voice-prefs.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { leaveQuietly } from '#src/workspace/place-keeper.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { holdKey, press, pressKeys, type } from '#weftkit/testing/gestures.ts';

const root = document.documentElement;
// The root element outlives each test, so a theme set on it would colour the tests that follow.
afterEach(() => {
  root.style.colorScheme = '';
});

/**
 * Names must match in full, so "Chat" does not find "Close chat". Where several buttons share a
 * name, the first in the page is taken.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true }).first();

const RULES = {
  // The page around the tests has no title or language of its own.
  'document-title': { enabled: false },
  'html-has-lang': { enabled: false },
  // "LIVE" is named by what it leads to.
  'label-content-name-mismatch': { enabled: false },
};

/**
 * 32 characters without a space, so a line cannot break at a word and a layout has to shorten or
 * wrap it by itself.
 */
const NAME = 'Wolfeschlegelsteinhausenbergerdo';

/** Ann's server with a voice channel, which she can join with a microphone and a camera. */
async function openLounge(options?: { width: number }) {
  // The devices are put in place before the workspace opens. The caller has to restore them at its
  // end.
  const devices = giveVoices();
  const opened = await openWorkspace({ channels: ['boats'], ...options });
  const { serverId } = opened;
  const detail = await rpc.servers.get({ serverId });
  const channelId = detail?.channels.find(({ type }) => type === 'voice')?._id ?? '';
  const lounge = { serverId, serverName: 'Rowing', channelId, channelName: 'Lounge' };
  return { ...opened, devices, lounge };
}

type Backend = Awaited<ReturnType<typeof openWorkspace>>['backend'];

/** Somebody who says nothing, and shows nothing. */
async function comeTo(backend: Backend, name: string, call: { channelId: string; code: string }) {
  // The order counts: the person joins the server before entering its channel, and the session
  // must exist first, since its id is what `joined` reports as the peer.
  const { address } = await backend.newPerson(name);
  const theirs = createRpc({ baseUrl: address });
  // Swaps the start of the long name for the short one at its end, which keeps the length: "p1"
  // leaves 30 characters and adds 2, again 32. The names stay distinct, and a test can find "cat"
  // by how the name ends.
  await theirs.users.setProfile({ display: `${NAME.slice(name.length)}${name}` });
  await theirs.invites.join({ code: call.code });
  const sessions = `${address}/api/voice/sfu/sessions?room=${call.channelId}`;
  const { session } = await (await fetch(sessions, { method: 'POST', body: '{}' })).json();
  await theirs.voice.joined({ channelId: call.channelId, peer: session, tracks: {}, live: true });
}

test.each([
  { width: 480, theme: 'light' },
  { width: 480, theme: 'dark' },
  { width: 1440, theme: 'light' },
  { width: 1440, theme: 'dark' },
])(
  'a call of eight with long names has no fault at $width px, $theme',
  async ({ width, theme }) => {
    root.style.colorScheme = theme;
    const { devices, lounge, ...opened } = await openLounge({ width });
    const { backend, serverId, unmount } = opened;
    const bob = await opened.bob.users.current();
    const { channelId } = lounge;
    const call = { channelId, code: await rpc.invites.create({ serverId }) };
    await rpc.users.setProfile({ display: NAME });
    // Seven come, p1 to p7, and Ann is the eighth; the list of people is expected to have 8
    // entries below.
    for (let person = 1; person < 8; person++) await comeTo(backend, `p${person}`, call);

    // Holds the state on screen to two rules: no fault beyond the rules switched off above, and
    // nothing wider than the window, since `scrollWidth` grows past `width` as soon as something
    // sticks out. The text passed in names the state in a failure.
    async function check(shown: string) {
      expect(await faults(root, RULES), shown).toEqual([]);
      expect(root.scrollWidth, shown).toBe(width);
    }
    await voice.join(lounge, { callOpen: true });
    const people = page.getByRole('region', { name: 'People in the call' }).getByRole('listitem');
    await expect.poll(() => people.elements().length).toBe(8);
    await check('the call');

    await press(button('Turn on camera'));
    await expect.element(button('Turn off camera')).toBeVisible();
    await check('a camera');
    await press(button('Share your screen'));
    await expect.element(button('Preview your screen share')).toBeVisible();
    await check('a shared screen');
    // These steps are taken only in the two runs at 1440 px. Each opened layer is closed by Escape
    // before the next, so that a check sees one at a time.
    if (width > 1000) {
      await press(page.getByRole('list', { name: 'In Lounge' }).getByRole('listitem').last(), {
        button: 'right',
      });
      await check('the menu of a person');
      await pressKeys('Escape');
      await press(button('Voice connected. Show connection details'));
      await check('the connection');
      await pressKeys('Escape');
      await press(button('Voice settings'));
      await check('the settings');
      await pressKeys('Escape');
    }
    // Bob is in no call here and shares nothing, so watching him leads to the screen for a stream
    // that is over.
    await voice.watch(lounge, bob.id);
    await expect.element(page.getByText('The stream ended')).toBeVisible();
    await check('a stream');
    const dmId = await rpc.dms.open({ userId: bob.id });
    // Bob never answers, so the call stays at "Calling" while the screen and the chat beside it
    // are checked.
    await voice.call(dmTarget(dmId, NAME, true), { id: bob.id, name: NAME });
    await expect.element(page.getByText(`Calling ${NAME}…`)).toBeVisible();
    await check('a call of two');
    await press(button('Chat'));
    await expect.element(page.getByRole('region', { name: 'Chat' })).toBeVisible();
    await check('a chat beside the call');
    voice.leave();
    // Bob takes the long name only now, before he rings, so that the ring is checked with it too.
    await opened.bob.users.setProfile({ display: NAME });
    await opened.bob.voice.ring({ dmId });
    await expect.element(button('Answer')).toBeVisible();
    await check('a ring');
    // The ring is taken back and waited out, or it would still be on screen in the checks of the
    // settings.
    await opened.bob.voice.decline({ dmId });
    await expect.element(button('Answer')).not.toBeInTheDocument();
    for (const name of ['voice', 'shortcuts']) {
      openSettings(name);
      await expect.element(page.getByRole('dialog', { name: 'Settings' })).toBeVisible();
      await check(`the settings, ${name}`);
    }
    unmount();
    // Once the workspace is gone no device may still be in use. It is polled because letting go of
    // them may take a moment, and it comes before `restore`, which ends the pretence.
    await expect.poll(devices.live).toBe(0);
    await devices.restore();
  },
);

test('who wants to see a message that was not sent is led out of the call, to its thread', async () => {
  const { devices, lounge, backend, idOf, serverId, unmount } = await openLounge();
  const channelId = idOf('boats');
  const messageId = await rpc.messages.send({ channelId, text: 'Who rows?' });
  const thread = await rpc.threads.create({ messageId });
  // Opened for writing, so the focus is expected in the thread's own box. What is typed below goes
  // there without a click.
  openPlace({ room: serverId, channelId, thread }, { write: true });
  const panel = page.getByRole('region', { name: 'Thread' });
  await expect.element(panel.getByRole('textbox')).toHaveFocus();
  const how = { status: 503, code: 'BUSY', late: true };
  // The fault is set before the message is typed and lifted only after Ann has joined the call, so
  // the message fails while she is on her way elsewhere.
  await backend.misbehave({ to: 'messages.send', how });
  await type('I do');
  await pressKeys('Enter');
  await expect.element(panel.getByRole('log')).toHaveTextContent('I do');
  // With the thread closed and the call in front, "Show" has to do both: uncover the place and
  // open the thread again.
  await press(panel.getByRole('button', { name: 'Close thread' }));
  await voice.join(lounge, { callOpen: true });
  await expect.element(button('Turn on camera')).toBeVisible();
  await backend.behave();

  await press(button('Show'));
  await expect.element(panel.getByRole('log')).toHaveTextContent('I do');
  voice.leave();
  unmount();
  await devices.restore();
});

test('a chat beside its call shows all that is pinned there, and leads to it', async () => {
  const devices = giveVoices();
  const { bob } = await openWorkspace();
  const { id, name } = await bob.users.current();
  const dmId = await rpc.dms.open({ userId: id });
  const messageId = await rpc.messages.send({ channelId: dmId, text: 'Bring the oars' });
  await rpc.pins.pin({ id: messageId });
  await voice.call(dmTarget(dmId, name, true), { id, name });
  await press(button('Chat'));
  const chat = page.getByRole('region', { name: 'Chat' });
  await press(chat.getByRole('button', { name: 'pinned messages' }));
  const pins = page.getByRole('dialog', { name: 'Pinned messages' });
  // Picking a pin closes the dialog. The message is then looked for inside the chat region, which
  // proves that the chat still stands beside the call.
  await press(pins.getByText('Bring the oars'));
  await expect.element(pins).not.toBeInTheDocument();
  await expect.element(chat.getByText('Bring the oars')).toBeVisible();
  voice.leave();
  await devices.restore();
});

test('whoever looks at a call finds the channel behind it, and goes on writing there', async () => {
  const { devices, lounge, unmount, bob, idOf } = await openLounge();
  await voice.join(lounge, { callOpen: true });
  await expect.element(button('Turn on camera')).toBeVisible();
  const row = page.getByRole('navigation').getByRole('button', { name: 'general' });
  // Looks the dot up anew at each call, because it comes and goes. Null means that nothing is
  // unread.
  const dot = () => row.element().querySelector('[data-slot="unread-dot"]');
  expect(dot()).toBeNull();
  // The message comes while the call is in front, so the row must be marked. The mark has to go
  // once the switcher has led Ann back to the channel.
  await bob.messages.send({ channelId: idOf('general'), text: '@ann, dinner is ready' });
  await expect.poll(dot).not.toBeNull();
  await pressKeys('Control+k');
  await type('#general');
  await press(page.getByRole('option', { name: /^general.* Rowing$/ }));
  await expect.element(page.getByRole('textbox', { name: 'Message #general' })).toHaveFocus();
  await expect.poll(dot).toBeNull();
  voice.leave();
  unmount();
  await devices.restore();
});

test('whom a moderator has silenced is marked so in the list of people', async () => {
  const { devices, lounge, backend, serverId } = await openLounge();
  const { channelId } = lounge;
  await comeTo(backend, 'cat', { channelId, code: await rpc.invites.create({ serverId }) });
  // `comeTo` puts the short name at the end of the long one, hence the pattern.
  const cat = page.getByRole('list', { name: 'In Lounge' }).getByRole('group', { name: /cat$/ });
  for (const [choice, sign] of [
    ['Server mute', 'Server muted'],
    ['Server deafen', 'Server deafened'],
  ]) {
    await press(cat, { button: 'right' });
    await press(page.getByRole('menuitemcheckbox', { name: choice }));
    await expect.element(cat.getByRole('img', { name: sign })).toBeVisible();
    // The menu must be gone before the second round, whose right click has to reach the person
    // again.
    await pressKeys('Escape');
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  }
  await devices.restore();
});

test('people in a voice channel move with it at once when another channel comes', async () => {
  const { bob, backend } = await openWorkspace();
  // Ann may not order these channels: a list that can be ordered takes people along anyway.
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  const code = await bob.invites.create({ serverId });
  await rpc.invites.join({ code });
  openPlace({ room: serverId });
  const detail = await bob.servers.get({ serverId });
  const channelId = detail?.channels.find(({ type }) => type === 'voice')?._id ?? '';
  await comeTo(backend, 'cat', { channelId, code });
  const people = page.getByRole('list', { name: 'In Lounge' }).getByRole('listitem');
  await expect.element(people).toBeVisible();
  const cat = people.element();
  const lounge = button('Lounge').element();
  // Measured from the bottom of the channel to the top of its first person. If a new row pushes
  // both down by 30 px in the same frame, the gap is unchanged; if one glides after the other, it
  // differs for some frames.
  const gap = () => cat.getBoundingClientRect().top - lounge.getBoundingClientRect().bottom;
  // Right after the window has changed its size nothing glides anyway.
  await untilCalm();
  const whole = gap();

  await bob.channels.create({ serverId, name: 'oars', type: 'text' });
  const gaps = new Set<number>();
  // Counts only frames in which the new channel is there, so it waits for as long as that takes
  // and then watches five. The gap is taken in every frame, also before.
  for (let shownFor = 0; shownFor < 5; shownFor += button('oars').query() ? 1 : 0) {
    await new Promise(requestAnimationFrame);
    gaps.add(gap());
  }
  // A set keeps each distinct gap once, so a single frame out of step adds a second entry and
  // fails the test.
  expect([...gaps]).toEqual([whole]);
});

test('in a narrow window the navigation makes way for the call that is joined there', async () => {
  const { devices, unmount } = await openLounge({ width: 480 });
  await press(button('Toggle sidebar'));
  const navigation = page.getByRole('dialog', { name: 'Navigation' });
  // Joined from inside the navigation, which at this width is a dialog over the page: it must
  // close by itself to leave the call in view.
  await press(navigation.getByRole('button', { name: 'Lounge' }));
  await expect.element(navigation).not.toBeInTheDocument();
  await expect.element(button('Turn on camera')).toBeVisible();
  voice.leave();
  unmount();
  await devices.restore();
});

test('who deletes the channel of their own call is not told that somebody took them out', async () => {
  const { devices, lounge } = await openLounge();
  const { serverId, channelId } = lounge;
  await voice.join(lounge);
  // The removal is already under way when it is handed over; `leaveQuietly` gets the channel and
  // the promise to go with it.
  await leaveQuietly(channelId, rpc.channels.remove({ serverId, channelId }));
  await expect.element(button('Lounge')).not.toBeInTheDocument();
  expect(voice.get().target).toBeUndefined();
  // A message of the test's own marks the moment to look. `query` does not wait, so without it the
  // absence below might be checked before any notice had time to appear.
  toast('All told');
  await expect.element(page.getByText('All told')).toBeVisible();
  expect(page.getByText('You were disconnected from voice').query()).toBeNull();
  await devices.restore();
});

test('an answered call has the name that its caller goes by, and the switcher makes way for it', async () => {
  const devices = giveVoices();
  const { bob } = await openWorkspace();
  // Renamed before he rings, so the name in the call can be compared with what he is called now.
  await bob.users.setProfile({ display: 'Robert' });
  const dmId = await bob.dms.open({ userId: (await rpc.users.current()).id });
  await bob.voice.ring({ dmId });
  await expect.element(button('Answer')).toBeVisible();
  await pressKeys('Control+k');
  const switcher = page.getByRole('dialog', { name: 'Quick switcher' });
  await expect.element(switcher).toBeVisible();
  await press(button('Answer'));
  await expect.element(page.getByText('Connecting to Robert…')).toBeVisible();
  // Taken while the call is still connecting. Further down this very element must still be in the
  // page, as a button drawn anew would look alike but lose a press begun on the old one.
  const leave = button('Leave call').element();
  await expect.element(switcher).not.toBeInTheDocument();
  await expect.element(page.getByRole('heading', { name: '@Robert' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Chat', exact: true })).toBeVisible();
  expect(leave.isConnected, 'a press as the call comes about would be lost').toBe(true);
  await press(button('Leave call'));
  expect(voice.get().target).toBeUndefined();
  await devices.restore();
});

test('whoever answers by keys out of a channel goes on in the call', async () => {
  const devices = giveVoices();
  const { bob, ann } = await openWorkspace({ channels: ['boats'] });
  const dmId = await bob.dms.open({ userId: ann.id });
  await bob.voice.ring({ dmId });
  // The button is focused by hand and pressed with Enter. It disappears with the ring, so the
  // focus would be lost if the call surface did not take it, and Tab would not lead to "Mute".
  const answer = await button('Answer').findElement();
  (answer as HTMLElement).focus();
  await pressKeys('Enter');
  const focused = () => document.activeElement?.getAttribute('data-slot');
  await expect.poll(focused).toBe('call-surface');
  await pressKeys('Tab');
  const controls = page.getByRole('toolbar', { name: 'Call controls' });
  await expect.element(controls.getByRole('button', { name: 'Mute' })).toHaveFocus();
  voice.leave();
  await devices.restore();
});

test('an open call is called as its channel, and says nothing new once it is over', async () => {
  const { devices, lounge } = await openLounge();
  const { serverId, channelId } = lounge;
  await voice.join(lounge, { callOpen: true });
  await rpc.channels.rename({ serverId, channelId, name: 'Boathouse' });
  await expect.element(page.getByRole('heading', { name: 'Boathouse' })).toBeVisible();
  await expect.element(button('Boathouse, Rowing')).toBeVisible();

  // Fetched before leaving, because the card is on its way out afterwards.
  const card = document.querySelector('[data-voice-card]');
  const said = new Set<string>();
  voice.leave();
  // Reads the status in every frame until the card is out of the page, so that a text shown for a
  // moment is caught too. Without a card the loop would not run, and the empty set would fail the
  // comparison.
  while (card?.isConnected) {
    await new Promise(requestAnimationFrame);
    said.add(card.querySelector('[role=status]')?.textContent ?? '');
  }
  expect([...said]).toEqual(['']);
  await devices.restore();
});

test('a camera opens its call, and why there is none is told until somebody has read it', async () => {
  const { devices, lounge } = await openLounge();
  const { mediaDevices } = navigator;
  // Kept so that the second attempt finds a microphone again; the first is refused as if there
  // were none.
  const { getUserMedia } = mediaDevices;
  mediaDevices.getUserMedia = () => Promise.reject(new DOMException('No', 'NotFoundError'));
  expect(await voice.join(lounge)).toBe(false);
  await press(button('Dismiss'));
  await expect.element(button('Dismiss')).not.toBeInTheDocument();

  mediaDevices.getUserMedia = getUserMedia;
  expect(await voice.join(lounge)).toBe(true);
  // Joined without `callOpen`, the call stays in the background and its controls are not on
  // screen. Turning on the camera is what brings them.
  await expect.element(button('Leave call')).not.toBeInTheDocument();
  await press(button('Turn on camera'));
  await expect.element(button('Leave call')).toBeVisible();
  voice.leave();
  await devices.restore();
});

test('why there is no call is told beside the navigation where that is hidden', async () => {
  const { devices, lounge } = await openLounge({ width: 480 });
  navigator.mediaDevices.getUserMedia = () =>
    Promise.reject(new DOMException('No', 'NotFoundError'));
  expect(await voice.join(lounge)).toBe(false);
  const told = page.getByRole('alert').filter({ hasText: 'No microphone found' });
  await expect.element(told).toBeVisible();
  await press(button('Toggle sidebar'));
  const navigation = page.getByRole('dialog', { name: 'Navigation' });
  await expect.element(navigation.getByRole('alert')).toBeVisible();
  // The notice must move into the navigation and not stand in both places. Polled, since the one
  // beside it may take a moment to go.
  await expect.poll(() => told.elements()).toHaveLength(1);
  await press(button('Dismiss'));
  await expect.element(told).not.toBeInTheDocument();
  await devices.restore();
});

test('where the desktop hears no held keys, the window does, until it loses the focus', async () => {
  const { devices, lounge } = await openLounge();
  // With a delay of 0 the microphone closes as soon as a key is let go, with no time to wait out.
  savePrefs({ inputMode: 'push-to-talk', pushToTalkShortcut: 'Shift+F8', pushToTalkDelay: 0 });
  await voice.join(lounge);
  // The sound itself has pauses.
  let isOpen: boolean | undefined;
  // Keeps what the gate itself last reported, undefined until its first report. The checks poll
  // it, as it changes only when a level comes in.
  voice.gate()?.onLevel((_level, open) => {
    isOpen = open;
  });
  const isHeard = () => expect.poll(() => isOpen);

  await isHeard().toBe(false);
  const release = await holdKey('Shift');
  const releaseF8 = await holdKey('F8');
  await isHeard().toBe(true);
  // One key of the two is enough to end it: F8 is still down when the gate is expected to close.
  await release();
  await isHeard().toBe(false);
  await releaseF8();

  await holdKey('Shift');
  await holdKey('F8');
  await isHeard().toBe(true);
  // Neither key is released this time, so only the loss of focus can close the gate.
  window.dispatchEvent(new Event('blur'));
  await isHeard().toBe(false);
  // Puts the input mode back, or the tests that follow would start with push-to-talk.
  savePrefs(defaultPrefs);
  await devices.restore();
});

test('what is switched in the voice settings holds in the call that is on, or about to be', async () => {
  const { devices, lounge } = await openLounge();
  await voice.join(lounge);
  // Reads the track anew at each call, so that a poll also follows a change of track.
  const settings = () => voice.meeting()?.self.rawAudioTrack?.getSettings();
  const on = { echoCancellation: true, noiseSuppression: true, autoGainControl: true };
  expect(settings()).toMatchObject(on);

  // Two changes right after each other: the second may arrive while the first is still being
  // applied, and both must hold in the end.
  savePrefs({ autoGainControl: false });
  savePrefs({ echoCancellation: false });
  await expect
    .poll(settings)
    .toMatchObject({ ...on, autoGainControl: false, echoCancellation: false });
  expect(voice.meeting()?.self.audioEnabled).toBe(true);
  // Exactly one device in use: the microphone is on, and none opened earlier was left running.
  await expect.poll(devices.live).toBe(1);

  voice.leave();
  const { mediaDevices } = navigator;
  const { getUserMedia } = mediaDevices;
  // Changes the preferences in the middle of the request, whose constraints were settled before.
  // The replacement takes itself out first, so it acts on one request only.
  mediaDevices.getUserMedia = (asked) => {
    // While the person is asked whether the microphone may be used.
    savePrefs(defaultPrefs);
    mediaDevices.getUserMedia = getUserMedia;
    return getUserMedia(asked);
  };
  await voice.join(lounge);
  // The request was made with echo cancellation and gain control off. Finding all three on shows
  // that the change made meanwhile was applied to the call.
  await expect.poll(settings).toMatchObject(on);
  await expect.poll(devices.live).toBe(1);
  voice.leave();
  await devices.restore();
});
