/*
 * Checks calls from ringing to hanging up, between people whose devices run in one process against
 * a test backend. Each test gets a caller, a called person and their conversation from meet, and
 * drives their voice controllers; the outcome shows in the view, the backend's list of rings and
 * the notices. The devices share a fake clock, so timeouts are reached by clock.pass, while what
 * travels through the backend is polled for. The notices belong to everybody in the process, which
 * is why they are cleared before each test and mostly compared as whole lists.
 */
import { beforeEach, expect, test } from 'vitest';
import { newBackend } from '#backend/local/testing/new-backend.ts';
import { createFakeClock } from '#realtime/testing/fake-clock.ts';
import { dmTarget } from '#src/calls/controller/voice-view.ts';
import { openSilentPerson } from '#src/calls/testing/silent-person.ts';
import { toast } from '#weftkit/core/components/toast/toaster.ts';

// All people of a test are in one process, and so are their notices.
const notices = () =>
  toast.toasts().map(({ title, description }) => [title, description].join(' '));
/**
 * Clicks a button of a notice by its label, whichever notice carries it. Notices without such a
 * button give undefined here and are passed over; when none matches, the error lists what was
 * showing.
 */
const press = (kind: 'action' | 'cancel', label: string) => {
  const buttons = toast.toasts().map((shown) => shown[kind]);
  const button = buttons.find((each) => each?.label === label);
  if (!button) throw new Error(`No "${label}" in ${notices()}`);
  if ('onAction' in button) button.onAction?.({ source: 'mouse' });
  if ('onCancel' in button) button.onCancel?.({ source: 'mouse' });
};

beforeEach(() => {
  for (const { id } of toast.toasts()) toast.dismiss(id);
});

async function meet() {
  const backend = await newBackend();
  const clock = createFakeClock();
  const [ann, ben] = ['ann', 'ben'].map((name) => ({ ...backend.newPerson(name), name }));
  if (!ann || !ben) throw new Error('Nobody came');
  const open = (person: typeof ann) => openSilentPerson(person, clock);
  const [caller, called] = [open(ann), open(ben)];
  const dmId = await caller.rpc.dms.open({ userId: ben.id });
  return {
    backend,
    clock,
    caller,
    called,
    dmId,
    /** Another device of who is called. */
    openAnother: () => open(ben),
    call: () => caller.voice.call(dmTarget(dmId, 'ben', true), ben),
    answer: (person = called) => person.voice.answer(dmTarget(dmId, 'ann', true), ann),
  };
}

type Met = Awaited<ReturnType<typeof meet>>;

const rings = () => notices().filter((each) => each.endsWith('Incoming call'));

test.each<{ how: string; act: (met: Met) => unknown; reads: string }>([
  {
    how: 'declines',
    act: () => press('cancel', 'Decline'),
    reads: 'ben declined',
  },
  {
    how: "doesn't answer",
    act: ({ clock }) => clock.pass(30_000),
    reads: "ben didn't answer",
  },
  {
    how: "doesn't answer while the caller's machine sleeps",
    act({ clock, backend }) {
      clock.sleep(60_000);
      // The backend keeps time of its own, so its minute has to pass separately from the
      // machine's.
      backend.passTime(60_000);
    },
    reads: "ben didn't answer",
  },
])('who is called and $how is no longer rung, and the caller reads so', async ({ act, reads }) => {
  const met = await meet();
  expect(await met.call()).toBe(true);
  await expect.poll(rings).toEqual(['ann Incoming call']);
  expect(met.caller.voice.get()).toMatchObject({ connected: true, calling: { name: 'ben' } });

  await act(met);
  // The whole list is compared, so the ring must be gone from the called side too. A notice
  // without a description joins to its title and a space, as in 'ben declined ', hence the trim.
  await expect.poll(() => notices().map((each) => each.trim())).toEqual([reads]);
  expect(met.caller.voice.get().target).toBeUndefined();
  expect(await met.called.rpc.voice.rings()).toEqual([]);
});

test('whoever wants to be heard again hears, too', async () => {
  const { voice } = (await meet()).caller;
  voice.toggleDeafen();
  // Being deafened counts as muted, so this press unmutes, and toggleMute then lifts the deafening
  // as well. Neither choice needs a call.
  voice.toggleMute();
  expect(voice.get()).toMatchObject({ selfMuted: false, deafened: false });
});

test('a ring whose caller is gone without a word ends by itself', async () => {
  const { caller, clock, dmId } = await meet();
  // The ring goes straight to the backend, without voice.call, so no controller on the caller's
  // side is there to take it back.
  await caller.rpc.voice.ring({ dmId });
  await expect.poll(rings).toHaveLength(1);
  await clock.pass(30_000);
  expect(rings()).toEqual([]);
});

test('who hangs up before the answer rings no longer, at any stage', async () => {
  const { caller, call, called } = await meet();
  const calling = call();
  // The call has run up to its first wait by now, so it is already the current one and leave ends
  // it along with its ring. The join then finds that it is no longer current and gives false.
  caller.voice.leave();
  expect(await calling).toBe(false);
  await expect.poll(() => called.rpc.voice.rings()).toEqual([]);

  await call();
  await expect.poll(rings).toHaveLength(1);
  caller.voice.leave();
  await expect.poll(notices).toEqual([]);
});

test('an answer ends the ring on every device, and another call there', async () => {
  const { backend, caller, called, call, answer, openAnother, clock } = await meet();
  const laptop = openAnother();
  const channelId = backend.channel('Workbench');
  const serverId = backend.tables.channels.get(channelId)?.server_id ?? '';
  const place = { serverName: 'Harbour Lane Workshop', channelName: 'Workbench' };
  // The laptop starts out in a server's channel. Answering there has to end that call, as a
  // controller holds one call at a time.
  expect(await laptop.voice.join({ serverId, channelId, ...place })).toBe(true);
  await call();
  await expect
    .poll(() => [called, laptop].map(({ cues }) => cues.includes('ring')))
    .toEqual([true, true]);

  expect(await answer(laptop)).toBe(true);
  await expect.poll(notices).toEqual([]);
  await expect.poll(() => caller.voice.get().calling).toBeUndefined();
  // Cues only pile up, so a ring that still sounds shows as a longer list after two more seconds
  // of the clock. The device checked is the one that didn't answer.
  const ringsOn = async () => {
    const before = called.cues.length;
    await clock.pass(2_000);
    return called.cues.length > before;
  };
  await expect.poll(ringsOn).toBe(false);
  expect(laptop.voice.get()).toMatchObject({ connected: true, target: { dm: true } });

  laptop.voice.leave();
  await expect.poll(() => caller.voice.get().leftBy?.name).toBe('ben');
  await clock.pass(5_000);
  expect(notices().map((each) => each.trim())).toEqual(['ben left the call']);
});

test('a call of two ends with the other person, also for who is there with two devices', async () => {
  const { caller, called, call, answer, openAnother, dmId, clock } = await meet();
  await call();
  await answer();
  await expect.poll(() => caller.voice.get().calling).toBeUndefined();
  const laptop = openAnother();
  await laptop.voice.join(dmTarget(dmId, 'ann', true));
  const both = [called, laptop];
  // Both devices must see Ann before she goes, otherwise her leaving would be nothing they could
  // notice.
  for (const { company } of both) await expect.poll(company).toContain('ann');

  caller.voice.leave();
  for (const { voice } of both) await expect.poll(() => voice.get().leftBy?.name).toBe('ann');
  await clock.pass(5_000);
  for (const { voice } of both) expect(voice.get().target).toBeUndefined();
});

test('two who call each other at once are in one call', async () => {
  const { caller, called, call, clock } = await meet();
  const back = () => called.voice.call(dmTarget(dmId, 'ann', true), caller);
  const dmId = await called.rpc.dms.open({ userId: caller.id });
  expect(await Promise.all([call(), back()])).toEqual([true, true]);
  for (const { voice } of [caller, called]) {
    await expect.poll(() => voice.get().calling).toBeUndefined();
  }
  // Twice the 30 seconds that a ring waits: a wait left over from either side would have ended the
  // call by now.
  await clock.pass(60_000);
  expect([caller, called].map(({ voice }) => voice.get().connected)).toEqual([true, true]);
  expect(notices()).toEqual([]);
});

test('who is called again soon after a call is rung like the first time', async () => {
  const { caller, called, call, answer } = await meet();
  // The second round catches what the first might leave behind, such as a leftBy that still names
  // whoever hung up.
  for (let round = 0; round < 2; round++) {
    expect(await call()).toBe(true);
    await expect.poll(rings).toHaveLength(1);
    await caller.page.answered();
    expect(caller.voice.get()).toMatchObject({ calling: { name: 'ben' }, leftBy: undefined });
    expect(await answer()).toBe(true);
    await expect.poll(() => caller.voice.get().calling).toBeUndefined();
    for (const { voice } of [called, caller]) voice.leave();
    await expect.poll(rings).toEqual([]);
  }
});

test('somebody blocked reads that they may not call, and waits for nobody', async () => {
  const { caller, called, call } = await meet();
  await called.rpc.users.block({ userId: caller.id });
  await call();
  await expect.poll(notices).toHaveLength(1);
  expect(notices()[0]).not.toContain('ring');
  expect(caller.voice.get().target).toBeUndefined();
});

test('a group that was just made is rung, and its call waits as long as any', async () => {
  const { backend, caller, called, clock } = await meet();
  const cat = backend.newPerson('cat');
  const dmId = await caller.rpc.dms.createGroup({ userIds: [called.id, cat.id] });
  // Without the wait, calling is cleared once the person is in, so a decline doesn't end the call
  // as it does between two.
  await caller.voice.call(dmTarget(dmId, 'Choir'), { id: '', name: 'Choir' }, { wait: false });
  await expect.poll(rings).toHaveLength(1);
  press('cancel', 'Decline');
  await clock.pass(60_000);
  expect(caller.voice.get()).toMatchObject({ connected: true, calling: undefined });

  // One minute has passed already, so this makes 14, when the warning comes; the call would end at
  // 15.
  await clock.pass(13 * 60_000);
  expect(notices()).toEqual([expect.stringContaining("You'll leave this call in a minute.")]);
  press('action', 'Stay');
  // Staying starts the count again: another 14 minutes, and then the last one.
  await clock.pass(14 * 60_000);
  await clock.pass(60_000);
  expect(caller.voice.get().target).toBeUndefined();
  expect(notices()).toEqual([expect.stringContaining('you were alone for a while')]);
});

test('whoever loses the channel of their call is out of it, and the call asks for no more there', async () => {
  const { caller, called } = await meet();
  const { channels, servers, invites } = caller.rpc;
  const { serverId } = await servers.create({ name: 'Choir' });
  await called.rpc.invites.join({ code: await invites.create({ serverId }) });
  // Removing the server comes last because the other two rounds need it for their channels.
  const losses: ((channelId: string) => Promise<unknown>)[] = [
    (channelId) => channels.setAccess({ serverId, channelId, private: true, viewers: [] }),
    (channelId) => channels.remove({ serverId, channelId }),
    () => servers.remove({ serverId }),
  ];
  for (const lose of losses) {
    const channelId = await channels.create({ serverId, name: 'Hall', type: 'voice' });
    const place = { serverId, channelId, serverName: 'Choir', channelName: 'Hall' };
    expect(await called.voice.join(place)).toBe(true);
    await called.page.answered();
    await lose(channelId);
    await expect.poll(() => called.voice.get().target).toBeUndefined();
    expect(notices()).toEqual([expect.stringContaining("That channel isn't there any more")]);
    // Left in place, this round's notice would be a second one in the next round's list.
    for (const { id } of toast.toasts()) toast.dismiss(id);
  }
  // Who is in the room may just be on its way when it goes.
  const others = called.page.refused.filter((path) => !path.endsWith('/voice.sfuTracks'));
  expect(others).toEqual([]);
});
