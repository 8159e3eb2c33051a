/*
 * Plays calls in a real browser and judges them mainly by what reaches the other side. People
 * enter with tones of their own, 440, 660 or 880, so the level of one tone at a listener tells
 * whether that person is heard. Sound, pictures and lists of people arrive some time after the
 * call that causes them, which is why most expectations poll, and why a step waits for its effect
 * before the next begins. The later tests turn to the microphone's own chain: its steps, the gate
 * among them, and what stays open or in memory afterwards.
 */
import { expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { read } from '#src/calls/media/connection.ts';
import { createGate } from '#src/calls/media/gate.ts';
import { createMicChain } from '#src/calls/media/mic-chain.ts';
import { noiseMiddleware } from '#src/calls/media/noise.ts';
import { openHall } from '#src/calls/testing/call-people.ts';

/** In dB: what a steady tone arrives with, and what is left of one that doesn't. */
const HEARD = -50;
const SILENT = -90;
/** The tone as it was sung, give or take a little. */
const FULL = -27;

test('two people hear each other, and nobody hears who is muted', async () => {
  const { enter } = await openHall();
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  const [toAnn, toBen] = [ann.listen(), ben.listen()];
  await expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
  await expect.poll(() => toBen.hear(440)).toBeGreaterThan(HEARD);
  // Nobody hears themselves.
  await expect.poll(() => toAnn.hear(440)).toBeLessThan(SILENT);
  // The level is asked for by person here, not by tone.
  await expect.poll(() => toAnn.level(ben.id)).toBeGreaterThan(HEARD);

  const figures = () => read(ben.client.self);
  // The relay tells what has reached it.
  await expect.poll(figures).toMatchObject({ loss: 0, ping: expect.any(Number) });

  await ben.client.self.disableAudio();
  await expect.poll(() => toAnn.hear()).toBeLessThan(SILENT);
  await expect
    .poll(() => ann.client.participants.joined.toArray())
    .toMatchObject([{ userId: ben.id, audioEnabled: false }]);
  const { sent } = await figures();
  // Ann's packets serve as the clock. Once she has sent more than 15 further ones, enough time has
  // passed for Ben to have sent some too, so an unchanged count of his proves that muting stops
  // the packets and doesn't just send silence.
  const sentByAnn = async () => (await read(ann.client.self)).sent ?? 0;
  const before = await sentByAnn();
  await expect.poll(sentByAnn).toBeGreaterThan(before + 15);
  expect((await figures()).sent).toBe(sent);
  await ben.client.self.enableAudio();
  await expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
});

test('each is as loud as the listener likes', async () => {
  const { enter } = await openHall();
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  await enter('cat', 880);
  const { set, hear, level } = ann.listen();
  // Each step below spreads this anew, so the volume of one step is not carried into the next.
  const levels = { deafened: false, volumes: {}, mutes: [], watching: undefined };
  await expect.poll(() => Math.min(hear(660), hear(880))).toBeGreaterThan(FULL);

  // A volume of 0.1 is 20 dB less, so a tone of about -27 should arrive near -47, between the
  // bounds of -52 and -42.
  set({ ...levels, volumes: { [ben.id]: 0.1 } });
  await expect.poll(() => hear(660)).toBeLessThan(FULL - 15);
  await expect.poll(() => hear(660)).toBeGreaterThan(FULL - 25);
  set({ ...levels, mutes: [ben.id] });
  await expect.poll(() => hear(660)).toBeLessThan(SILENT);
  await expect.poll(() => hear(880)).toBeGreaterThan(HEARD);
  // Ben's level must still show that he speaks, although this listener has muted him; it can't be
  // taken from what is played to her.
  await expect.poll(() => level(ben.id)).toBeGreaterThan(HEARD);
  set({ ...levels, deafened: true });
  await expect.poll(() => hear()).toBeLessThan(SILENT);
});

test('the call is heard from the chosen speaker, and speaks into the chosen microphone', async () => {
  const { enter } = await openHall();
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  // The spy still calls the browser's own method, so the sound really moves to the other speaker.
  const setSinkId = vi.spyOn(AudioContext.prototype as Speaker, 'setSinkId');
  const { hear } = ann.listen();
  const { self } = ann.client;
  const [, speaker] = await self.getSpeakerDevices();
  const [, microphone] = await self.getAudioDevices();
  if (!speaker || !microphone) throw new Error('There are no devices to choose from');
  await self.setDevice(speaker);
  expect(setSinkId).toHaveBeenLastCalledWith(speaker.deviceId);
  // The promise that the browser returned must resolve as well: being called with the right device
  // doesn't yet mean that the device was accepted.
  await expect(setSinkId.mock.results.at(-1)?.value).resolves.toBeUndefined();
  await expect.poll(() => hear(660)).toBeGreaterThan(HEARD);

  // Spied on only now, so that the first recorded call is the one made by the change of
  // microphone. With `exact` the browser fails rather than fall back to another device.
  const asked = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const { hear: benHears } = ben.listen();
  await self.setDevice(microphone);
  expect(asked.mock.calls[0]?.[0]?.audio).toMatchObject({
    deviceId: { exact: microphone.deviceId },
  });
  expect(self.getCurrentDevices()).toMatchObject({ audio: microphone, speaker });
  await expect.poll(() => benHears(440)).toBeGreaterThan(HEARD);
});

/** TypeScript's own types of the page lack it. */
type Speaker = AudioContext & { setSinkId(device: string): Promise<void> };

test('moderators silence also a client that ignores them', async () => {
  const { enter, rpc, room } = await openHall();
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  const [toAnn, toBen] = [ann.listen(), ben.listen()];
  const isHeard = () => expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
  const isSilent = () => expect.poll(() => toAnn.hear(660)).toBeLessThan(SILENT);
  const at = { serverId: room.serverId ?? '', userId: ben.id };

  await isHeard();
  await rpc.voice.moderate({ ...at, mute: true });
  await isSilent();
  // Muting works in one direction: Ben is no longer heard but goes on hearing Ann. Deafening,
  // further down, must silence both directions.
  await expect.poll(() => toBen.hear(440)).toBeGreaterThan(HEARD);
  await rpc.voice.moderate({ ...at, mute: false });
  await isHeard();
  await rpc.voice.moderate({ ...at, deaf: true });
  await isSilent();
  await expect.poll(() => toBen.hear()).toBeLessThan(SILENT);
  await rpc.voice.moderate({ ...at, deaf: false });
  await isHeard();

  // Disconnecting comes last, since nothing in this test brings Ben back in.
  await rpc.voice.disconnect(at);
  await isSilent();
  await expect.poll(() => toBen.hear()).toBeLessThan(SILENT);
  // Off the list, the client speaks up once, and is told.
  await expect
    .poll(() => ben.refusals)
    .toMatchObject([{ message: 'You were disconnected from voice' }]);
  await expect.poll(() => ben.states).toEqual(['kicked']);
});

test('camera and screen come and go', async () => {
  const { enter, devices } = await openHall();
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  // Looks Ann up afresh each time, as Ben's client sees her, so that a poll never holds on to an
  // outdated entry.
  const seen = () => ben.client.participants.joined.map.get(ann.client.self.peerId);
  await expect.poll(seen).toMatchObject({ videoEnabled: false, screenShareEnabled: false });
  const { self } = ann.client;

  await self.enableVideo();
  await expect.poll(() => seen()?.videoEnabled).toBe(true);
  const camera = seen()?.videoTrack;
  expect(await widthOf(camera)).toBeGreaterThan(100);
  await self.disableVideo();
  await expect.poll(() => seen()?.videoEnabled).toBe(false);
  // The two devices left are the microphones of Ann and Ben; turning the camera off must let it go
  // and not merely hide the picture.
  expect(devices.live()).toBe(2);
  await self.enableVideo();
  // The same track object has to come back, so whatever already shows it can go on without being
  // given a new one.
  await expect.poll(() => seen()?.videoTrack).toBe(camera);

  await self.enableScreenShare();
  await expect.poll(() => seen()?.screenShareEnabled).toBe(true);
  expect(await widthOf(seen()?.screenShareTracks.video)).toBeGreaterThan(100);
  // The browser's own bar ends it as well.
  self.screenShareTracks.video?.dispatchEvent(new Event('ended'));
  await expect.poll(() => seen()?.screenShareEnabled).toBe(false);
});

/**
 * Proves that pictures really arrive: the width stays 0 until the video element has learnt the
 * size of the picture. Without a track the stream is empty, so the poll runs out and the test
 * fails. The element is muted so that the browser lets it play without a click.
 */
async function widthOf(track: MediaStreamTrack | undefined) {
  const video = document.createElement('video');
  video.muted = true;
  video.srcObject = new MediaStream(track ? [track] : []);
  void video.play();
  await expect.poll(() => video.videoWidth).toBeGreaterThan(0);
  return video.videoWidth;
}

test.each(['closeLines', 'silenceLines'] as const)(
  'a call comes back by itself after the relay was lost (%s)',
  async (lose) => {
    const { enter, backend } = await openHall();
    const ann = await enter('ann', 440);
    const ben = await enter('ben', 660);
    await ann.client.self.enableVideo();
    const [toAnn, toBen] = [ann.listen(), ben.listen()];
    await expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
    // Kept from before the loss: a different id later shows that Ben has come in anew.
    const { peerId } = ben.client.self;

    await backend[lose]('call');
    // The silence must be seen first. Otherwise the polls for sound below could pass on what was
    // still playing from before the loss.
    await expect.poll(() => toAnn.hear(660)).toBeLessThan(SILENT);
    await expect.poll(() => ben.client.self.peerId).not.toBe(peerId);
    await expect.poll(() => toAnn.hear(660)).toBeGreaterThan(HEARD);
    await expect.poll(() => toBen.hear(440)).toBeGreaterThan(HEARD);
    // Nobody is there twice, and pictures are back too.
    const others = () => ben.client.participants.joined.toArray();
    // The array has to match in length too, so a place left over from Ann's earlier connection
    // would fail here.
    await expect.poll(others).toMatchObject([{ userId: ann.id, videoEnabled: true }]);
    expect(await widthOf(others()[0]?.videoTrack)).toBeGreaterThan(100);
    expect([...ann.states, ...ben.states]).toEqual([]);
  },
);

test('whoever leaves on the way in leaves no microphone open', async () => {
  const { meet, devices } = await openHall();
  // The waits are spread so that leaving falls into different stages of coming in, from at once to
  // 160 ms later.
  for (const ms of [0, 2, 5, 10, 20, 40, 80, 160]) {
    const { client } = await meet(`ann-${ms}`, 440);
    // The failure is caught right here, as it may come during the wait below, when nobody is
    // awaiting it yet. It becomes its message, so both permitted endings can be compared as plain
    // values.
    const entering = client.join().catch((failure) => failure.message);
    await new Promise((resolve) => setTimeout(resolve, ms));
    client.leave();
    // At last it may have come in.
    expect([undefined, 'The call was left']).toContain(await entering);
  }
  await expect.poll(devices.live).toBe(0);
});

test('a microphone is let go when the way in fails behind it', async () => {
  const { meet, devices } = await openHall();
  const { client } = await meet('ann', 440);
  const broken = () => {
    // Checked inside the step, to show that the microphone was already open when the step failed.
    // Without it, the count of 0 at the end could also mean that none was ever opened.
    expect(devices.live()).toBe(1);
    return Promise.reject(new Error('No such step'));
  };
  await expect(client.self.addAudioMiddleware(broken)).rejects.toThrow('No such step');
  // Not polled: the microphone must already be released when the failure reaches the caller.
  expect(devices.live()).toBe(0);
});

test('the chain changes without a gap, and keeps what stands when a step fails', async () => {
  const { enter } = await openHall();
  const gate = createGate();
  // With push to talk and no key held the gate stays shut however loud the tone is, so any sound
  // that arrives has gone around it.
  gate.configure({ mode: 'push-to-talk', auto: true, threshold: -50, releaseDelay: 0 });
  const ann = await enter('ann', 440);
  const ben = await enter('ben', 660);
  const { hear } = ann.listen();
  await expect.poll(() => hear(660)).toBeGreaterThan(HEARD);
  const { self } = ben.client;

  await self.addAudioMiddleware(gate.middleware);
  await expect.poll(() => hear()).toBeLessThan(SILENT);
  expect(gate.sent()).toBe(-100);
  // However often the steps before it change, nothing slips past the gate.
  const refuse = () => Promise.reject(new Error('No such step'));
  // Starts below any level that can be expected, so the first measurement replaces it. Sampling
  // every 10 ms catches short gaps that a single look at the end would miss.
  let loudest = -200;
  const watch = setInterval(() => {
    loudest = Math.max(loudest, hear());
  }, 10);
  // All five changes start without waiting for one another, the failing one in their midst, so the
  // chain has to cope with overlapping orders.
  await Promise.all([
    self.addAudioMiddleware(noiseMiddleware, gate.middleware),
    expect(self.addAudioMiddleware(refuse)).rejects.toThrow('No such step'),
    self.removeAudioMiddleware(noiseMiddleware),
    self.addAudioMiddleware(noiseMiddleware, gate.middleware),
    self.removeAudioMiddleware(noiseMiddleware),
  ]);
  clearInterval(watch);
  expect(loudest).toBeLessThan(SILENT);
  gate.hold('push-to-talk', true);
  await expect.poll(() => hear(660)).toBeGreaterThan(HEARD);
  await expect.poll(gate.sent).toBeGreaterThan(HEARD);
});

test('nothing holds on to a call that is over while the next one speaks', async () => {
  await openHall();
  const processing = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };
  const opened = vi.spyOn(AudioContext.prototype, 'createMediaStreamSource');
  // A function of its own, so that its strong references end when it returns. Only the weak one
  // gets out, and whatever still keeps `onTrack` alive afterwards is held elsewhere.
  async function speakOnce() {
    const onTrack = async () => {};
    const chain = createMicChain({ processing, onTrack, onLost() {} });
    await chain.open();
    chain.close();
    return new WeakRef(onTrack);
  }
  const call = await speakOnce();
  // The chain doesn't hand out its audio context, so it is read from the spy, as the object on
  // which the method was called.
  const context = opened.mock.contexts[0] as AudioContext;
  opened.mockRestore();
  await expect.poll(() => context.state).toBe('suspended');
  // Running again, as for a next call, the context must not keep the closed chain alive.
  await context.resume();
  const isGone = async () => {
    // A page can't force a collection itself, so the browser's debugging protocol does it, again
    // at each poll.
    await cdp().send('HeapProfiler.collectGarbage');
    return call.deref() === undefined;
  };
  await expect.poll(isGone).toBe(true);
});
