/*
 * Checks calls with sound that really travels: each person sings a steady tone of their own pitch,
 * and the others listen for it through the browser's audio and peer connections. openServer sets
 * up a server with the channels Hall and Yard and lets people in, who then join, move, or lose
 * their devices or the backend. Sound and connections take real time, so most results are polled
 * for. Besides what is heard, some tests count open microphones, connections, audio contexts and
 * timers to see that ended calls let go of them. Browser functions that a test replaces have to be
 * put back, since they belong to the page and not to one person.
 */
import { expect, type MockInstance, onTestFinished, test, vi } from 'vitest';
import { dmTarget, type VoiceTarget } from '#src/calls/controller/voice-view.ts';
import { openHall } from '#src/calls/testing/call-people.ts';
import { openSinger } from '#src/calls/testing/singing-person.ts';
import { countLeftovers, countTimers } from '#weftkit/testing/leftovers.ts';

/** In dB: what a steady tone arrives with, and what is left of one that doesn't. */
const HEARD = -50;
/**
 * Between the two limits lies neither: at -70 a tone isn't heard yet and the silence isn't there
 * yet, so both kinds of polling go on waiting.
 */
const SILENT = -90;

/** A server with two voice channels. */
async function openServer() {
  const hall = await openHall();
  const { rpc, room, invite } = hall;
  const serverId = room.serverId ?? '';
  const at = (channelId: string, channelName: string): VoiceTarget => ({
    serverId,
    serverName: 'Choir',
    channelId,
    channelName,
  });
  const yard = await rpc.channels.create({ serverId, name: 'Yard', type: 'voice' });
  return {
    ...hall,
    serverId,
    hall: at(room.channelId, 'Hall'),
    yard: at(yard, 'Yard'),
    /** Somebody whose voice is that pitch. */
    meet: async (name: string, pitch: number) => openSinger(await invite(name), pitch),
  };
}

type Singer = ReturnType<typeof openSinger>;
const hears = ({ hear }: Singer, pitch: number) =>
  expect.poll(() => hear(pitch)).toBeGreaterThan(HEARD);
const hearsNothing = ({ hear }: Singer) => expect.poll(() => hear()).toBeLessThan(SILENT);

test('a moderator moves somebody, who is heard where they are now', async () => {
  const { meet, hall, yard, rpc, serverId } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  const cat = await meet('cat', 880);
  await Promise.all([ann.voice.join(hall), ben.voice.join(hall), cat.voice.join(yard)]);
  await hears(ann, 660);

  const move = ({ channelId }: VoiceTarget) =>
    rpc.voice.move({ serverId, userId: ben.id, channelId });
  // Each move waits for the backend but not for Ben's device, so the next one may reach him while
  // he is still joining. The last one, to Yard, has to win.
  for (const channel of [yard, hall, yard]) await move(channel);
  await hears(cat, 660);
  await hears(ben, 880);
  await hearsNothing(ann);
  expect(ben.voice.get()).toMatchObject({ connected: true, target: { channelName: 'Yard' } });
  await rpc.voice.disconnect({ serverId, userId: ben.id });
  await expect.poll(() => ben.voice.get().target).toBeUndefined();
  await hearsNothing(cat);

  // Whoever loses the server is out of its calls, too.
  await rpc.members.remove({ serverId, memberId: cat.id });
  await expect.poll(() => cat.voice.get().target).toBeUndefined();
  expect(ann.voice.get().connected).toBe(true);
  await rpc.channels.remove({ serverId, channelId: hall.channelId });
  await expect.poll(() => ann.voice.get().target).toBeUndefined();
});

test('changing channels at every stage of joining ends in the last one, with one microphone', async () => {
  const { meet, hall, yard, devices } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  await ann.voice.join(yard);
  // The delays put the second join at different points of the first, from right at its start to
  // when it may be through.
  for (const ms of [0, 3, 10, 30, 60, 100, 150]) {
    const first = ben.voice.join(hall);
    await new Promise((resolve) => setTimeout(resolve, ms));
    const second = ben.voice.join(yard);
    expect(await second).toBe(true);
    // The first join settles once it notices that it was replaced; waiting for it here keeps it
    // from running into the next round.
    await first;
    await hears(ann, 660);
    expect(ben.voice.get()).toMatchObject({ connected: true, target: yard, failed: undefined });
    // One microphone is Ann's and one is Ben's; a third would be left from the join that was given
    // up.
    await expect.poll(devices.live).toBe(2);
    ben.voice.leave();
    await expect.poll(devices.live).toBe(1);
  }
});

test('a microphone that cannot be had says so, and is asked for again', async () => {
  const { meet, hall, devices } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  await ann.voice.join(hall);
  const { mediaDevices } = navigator;
  const { getUserMedia } = mediaDevices;
  for (const [name, title] of [
    ['NotAllowedError', "Plenora can't use your microphone"],
    ['NotReadableError', 'Your microphone is busy'],
    ['NotFoundError', 'No microphone found'],
  ]) {
    // The name of the exception alone decides the title, as its message is the same each time.
    mediaDevices.getUserMedia = () => Promise.reject(new DOMException('No', name));
    expect(await ben.voice.join(hall)).toBe(false);
    expect(ben.voice.get()).toMatchObject({ target: undefined, failed: { problem: { title } } });
  }
  mediaDevices.getUserMedia = getUserMedia;
  expect(devices.live()).toBe(1);
  expect(await ben.voice.join(hall)).toBe(true);
  await hears(ann, 660);

  // Unplugged, another one takes its place.
  const unplug = () => {
    const raw = ben.voice.meeting()?.self.rawAudioTrack;
    raw?.stop();
    // Stopping a track from code fires no ended event, so the event is sent by hand to look like a
    // pulled plug.
    raw?.dispatchEvent(new Event('ended'));
  };
  unplug();
  await expect.poll(devices.live).toBe(2);
  await hears(ann, 660);
  const { self } = ben.voice.meeting() ?? {};
  const lost = vi.fn();
  self?.on('microphoneLost', lost);
  // With no microphone to be had, the loss is reported instead of made good, and the call goes on
  // without one.
  mediaDevices.getUserMedia = () => Promise.reject(new DOMException('No', 'NotFoundError'));
  unplug();
  await expect.poll(() => lost.mock.calls).toHaveLength(1);
  expect(ben.voice.get().connected).toBe(true);
  // It is plugged in again.
  mediaDevices.getUserMedia = getUserMedia;
  mediaDevices.dispatchEvent(new Event('devicechange'));
  await expect.poll(() => self?.rawAudioTrack?.readyState).toBe('live');
  await hears(ann, 660);

  // Once the chosen one is back, it is used again.
  const [, chosen] = (await self?.getAudioDevices()) ?? [];
  if (!self || !chosen) throw new Error('There is no microphone to choose');
  await self.setDevice(chosen);
  unplug();
  await expect.poll(() => self.rawAudioTrack?.readyState).toBe('live');
  // The spy starts after the fallback, so the last request it sees comes from the devicechange.
  // The handler for that compares the device in use with the saved choice and asks for the saved
  // one by its id.
  const asked = vi.spyOn(mediaDevices, 'getUserMedia');
  mediaDevices.dispatchEvent(new Event('devicechange'));
  const exactly = { deviceId: { exact: chosen.deviceId } };
  await expect.poll(() => asked.mock.lastCall?.[0]?.audio).toMatchObject(exactly);
  await hears(ann, 660);
  asked.mockRestore();
});

test('a call is heard again once the only speaker is plugged in again', async () => {
  const { meet, hall } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  await ben.voice.join(hall);
  const woken = vi.spyOn(AudioContext.prototype, 'resume');
  await ann.voice.join(hall);
  await hears(ann, 660);

  const contexts = woken.mock.contexts as AudioContext[];
  const hasEnded = () => contexts.some(({ state }) => state === 'closed');
  // As Chromium tells that there is nowhere to play to. From then on it plays nothing there.
  for (const context of [...contexts]) context.dispatchEvent(new Event('error'));
  // An error by itself closes nothing. The lost playback is closed and made anew when the devices
  // change, which is what the closed state below shows.
  expect(hasEnded()).toBe(false);
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
  await expect.poll(hasEnded).toBe(true);
  await hears(ann, 660);
  woken.mockRestore();
});

test('a refused join says why, and leaves nothing open', async () => {
  const { meet, hall, rpc, serverId, devices } = await openServer();
  const ann = await meet('ann', 440);
  const access = { serverId, channelId: hall.channelId, private: true, viewers: [] };
  await rpc.channels.setAccess(access);
  expect(await ann.voice.join(hall)).toBe(false);
  const title = "That call isn't there any more, or you can't see it.";
  expect(ann.voice.get()).toMatchObject({ target: undefined, failed: { problem: { title } } });
  // Nobody else is in a call here, so no microphone at all may stay open.
  await expect.poll(devices.live).toBe(0);

  await rpc.channels.setAccess({ ...access, private: false });
  expect(await ann.voice.join(hall)).toBe(true);
});

test('a call comes back after the backend was gone for a while', async () => {
  const { meet, hall, backend } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  await Promise.all([ann.voice.join(hall), ben.voice.join(hall)]);
  await hears(ann, 660);
  await backend.goDown();
  await expect.poll(() => ann.voice.get().reconnecting).toBe(true);
  await backend.comeBack();
  await hears(ann, 660);
  await hears(ben, 440);
  await expect.poll(() => ann.voice.get()).toMatchObject({ connected: true, reconnecting: false });
});

test('a call that is lost says so soon, and a camera that is on by then comes back with it', async () => {
  const { meet, hall, backend, devices } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  await Promise.all([ann.voice.join(hall), ben.voice.join(hall)]);
  await hears(ann, 660);
  const soon = { timeout: 5_000 };
  await backend.goDown();
  // The camera goes on while the backend is away, so the others can't be told yet; it must reach
  // them once the line is back.
  await ben.voice.toggleCamera();
  expect(ben.voice.get().reconnecting).toBe(true);
  expect(ben.voice.meeting()?.self.videoEnabled).toBe(true);
  await expect.poll(() => ann.voice.get().reconnecting, soon).toBe(true);

  await backend.comeBack();
  const seen = () => ann.voice.meeting()?.participants.joined.toArray();
  await expect.poll(seen).toMatchObject([{ userId: ben.id, videoEnabled: true }]);
  await hears(ann, 660);
  await ben.voice.toggleCamera();
  await expect.poll(seen).toMatchObject([{ videoEnabled: false }]);
  // These are the two microphones; the camera has let go of its device.
  expect(devices.live()).toBe(2);

  // Nothing ends here, but nothing passes either.
  await backend.silenceLines('call');
  await expect.poll(() => ann.voice.get().reconnecting, soon).toBe(true);
  await hears(ann, 660);
});

test('a call that is lost while it still begins says so as soon as it is on', async () => {
  const { meet, hall, backend } = await openServer();
  const ann = await meet('ann', 440);
  // Until she gives up asking, nobody tells whether she may speak.
  const unanswered = { getSnapshot: () => ({ status: 'loading' }), subscribe: () => () => {} };
  const query = ann.live.query as (name: string, ...more: unknown[]) => unknown;
  const asked = vi.spyOn(ann.live, 'query') as MockInstance<typeof query>;
  asked.mockImplementation((name, ...more) =>
    name === 'voice.mine' ? unanswered : query(name, ...more),
  );
  const ways = countOpen(
    RTCPeerConnection,
    ({ connectionState }) => connectionState === 'connected',
  );
  // Joining waits for both the line and the answer held back above, so the line can be up, and be
  // lost, before the person counts as connected.
  const joining = ann.voice.join(hall);
  await expect.poll(ways).toBe(1);
  // New sessions are held back, so the line can't recover before the join ends and the check below
  // still finds it reconnecting.
  await backend.misbehave({ to: 'sessions', how: 'hold' });
  await backend.silenceLines('call');
  expect(await joining).toBe(true);
  expect(ann.voice.get().reconnecting).toBe(true);
  await backend.behave();
  await expect.poll(() => ann.voice.get().reconnecting).toBe(false);
});

test('a join does without servers that help to find the way, where nobody names any', async () => {
  const { meet, hall, backend } = await openServer();
  const ann = await meet('ann', 440);
  // Held rather than refused: the join has to go on without any answer, not merely get over an
  // error.
  await backend.misbehave({ to: 'generate-ice-servers', how: 'hold' });
  expect(await ann.voice.join(hall)).toBe(true);
  await backend.behave();
});

test('two who call each other at once talk', async () => {
  const { meet } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  const dmId = await ann.rpc.dms.open({ userId: ben.id });
  const calls = [
    ann.voice.call(dmTarget(dmId, 'ben', true), ben),
    ben.voice.call(dmTarget(dmId, 'ann', true), ann),
  ];
  expect(await Promise.all(calls)).toEqual([true, true]);
  await hears(ann, 660);
  await hears(ben, 440);
});

test('after many calls nothing is left of them', async () => {
  const { meet, hall, yard, devices } = await openServer();
  const ann = await meet('ann', 440);
  const ben = await meet('ben', 660);
  await ann.voice.join(hall);
  // Counting begins after Ann has joined, so what her call opened until then is left out and the
  // totals can come down to 0.
  const contexts = countOpen(AudioContext, ({ state }) => state === 'running');
  // Chromium keeps them for good, and the context of each.
  const worklets = countOpen(AudioWorkletNode, () => true);
  const lines = countOpen(RTCPeerConnection, ({ signalingState }) => signalingState !== 'closed');
  const timers = countTimers();
  const left = countLeftovers();
  const call = async () => {
    await ben.voice.join(hall);
    await hears(ann, 660);
    await ben.voice.toggleCamera();
    ben.voice.leave();
    await ben.voice.join(yard);
    ben.voice.leave();
    await hearsNothing(ann);
  };
  // The first call loads what later ones reuse, such as the media, so the baseline is taken after
  // it.
  await call();
  const before = { listeners: left(), timers: timers(), worklets: worklets() };
  for (let round = 0; round < 9; round++) await call();
  // The one microphone is Ann's, who is still in Hall.
  await expect.poll(() => [devices.live(), contexts(), lines()]).toEqual([1, 0, 0]);
  // A call that begins while the last one fades may need another.
  expect(worklets()).toBeLessThan(before.worklets + 9);
  await expect.poll(left).toEqual(before.listeners);
  // Some belong to the links themselves, and come and go.
  await expect.poll(timers).toBeLessThan(before.timers + 9);
});

/** How many of that kind are open among those that are made from now on. */
function countOpen<Kind>(kind: new (...given: never[]) => Kind, isOpen: (one: Kind) => boolean) {
  const made: Kind[] = [];
  const counted = new Proxy(kind, {
    construct(target, given, newTarget) {
      // Passing newTarget on keeps the prototype right, so instances still pass for the real kind
      // and subclasses can extend it.
      const one = Reflect.construct(target, given, newTarget);
      made.push(one);
      return one;
    },
  });
  // The global is replaced by name, so whatever took hold of the class earlier goes on making
  // instances that aren't counted.
  vi.stubGlobal(kind.name, counted);
  // This also runs after a failed test, so the next one finds the real classes again.
  onTestFinished(() => void vi.unstubAllGlobals());
  return () => made.filter(isOpen).length;
}
