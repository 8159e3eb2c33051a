/** A call through the relay of this machine, with everybody in one page. */
import { type Figure, median } from '#bench/figure.ts';
import { createRpc } from '#realtime/rpc.ts';
import type { SfuRoom } from '#src/calls/media/types.ts';
import { createCaller, giveVoices } from '#src/calls/testing/caller.ts';

declare global {
  /** Starts a backend with these people; `scripts/bench.mjs` brings it. */
  var openBackend: (names: string[]) => Promise<{ id: string; name: string; address: string }[]>;
}

const HEARD_DB = -50;
const JOINS = 10;
const CLICKS = 60;
const CLICK_EVERY_S = 0.4;
const LOUD = 0.05;
const WATCHED_MS = 5_000;

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Looks at once and then every 2 ms, which is also about how finely the joins are timed. It waits
 * without limit if the condition never comes true.
 */
async function until(isSo: () => unknown) {
  while (!isSo()) await wait(2);
}

/**
 * The first person returned owns the server, and the others follow as members who join by invite.
 * The function it gives back makes a new caller on each call, so the same person can enter the
 * room again and again.
 */
async function openHall(names: string[]) {
  const [owner, ...people] = await globalThis.openBackend(['owner', ...names]);
  const rpc = createRpc({ baseUrl: owner?.address });
  const { serverId } = await rpc.servers.create({ name: 'Choir' });
  const code = await rpc.invites.create({ serverId });
  const channelId = await rpc.channels.create({ serverId, name: 'Hall', type: 'voice' });
  const room: SfuRoom = { channelId, serverId };
  for (const { address } of people) await createRpc({ baseUrl: address }).invites.join({ code });
  return (name: string, pitch: number) => {
    const person = people.find((each) => each.name === name);
    // Stops on a misspelt name here, before a caller is made from nobody.
    if (!person) throw new Error(`Nobody is called "${name}"`);
    return createCaller(person, room, pitch);
  };
}

/** From the press on a channel until the others hear one speak. */
async function timeJoins(): Promise<Figure> {
  const meet = await openHall(['ann', 'ben']);
  const ann = meet('ann', 440);
  await ann.join();
  const { hear, close } = ann.listen();
  const times: number[] = [];
  // The first one loads the relay, and counts as well.
  for (let round = 0; round < JOINS; round++) {
    // A new caller in every round, so each join starts from nothing. It is created before the
    // clock starts, so the figure covers the join and the wait for sound.
    const ben = meet('ben', 660);
    const begun = performance.now();
    await ben.join();
    await until(() => hear(660) > HEARD_DB);
    times.push(performance.now() - begun);
    ben.close();
    // Waits for -70, well below the limit for being heard. The fading end of this tone could
    // otherwise pass for the start of the next one.
    await until(() => hear(660) < HEARD_DB - 20);
  }
  close();
  ann.close();
  return { name: 'from joining to being heard', ours: median(times), unit: 'ms' };
}

/** A short sound again and again, in place of a microphone. */
function click(studio: AudioContext) {
  const { sampleRate } = studio;
  // At 48,000 samples a second the buffer holds 19,200. The loop below fills the first 960 with a
  // tone of 1,000 Hz, and the rest stays zero, so each click is followed by a long silence that
  // marks the next beginning.
  const buffer = studio.createBuffer(1, CLICK_EVERY_S * sampleRate, sampleRate);
  const samples = buffer.getChannelData(0);
  for (let index = 0; index < sampleRate / 50; index++) {
    samples[index] = Math.sin((index / sampleRate) * 1_000 * 2 * Math.PI);
  }
  return new AudioBufferSourceNode(studio, { buffer, loop: true });
}

/** What the page sends itself without a relay. */
async function sendDirectly(track: MediaStreamTrack) {
  const [here, there] = [new RTCPeerConnection(), new RTCPeerConnection()];
  // Each side hands its candidates straight to the other, as both live in this page. The null at
  // the end becomes undefined, which tells the other side that no more will come.
  here.onicecandidate = ({ candidate }) => void there.addIceCandidate(candidate ?? undefined);
  there.onicecandidate = ({ candidate }) => void here.addIceCandidate(candidate ?? undefined);
  // Set up before the descriptions are exchanged, since the track event comes while the offer is
  // being applied.
  const arrived = new Promise<MediaStreamTrack>((resolve) => {
    there.ontrack = (event) => resolve(event.track);
  });
  here.addTrack(track);
  // Without an argument this makes an offer here and, once the other side has that offer, an
  // answer there. The track was added first so that the offer includes it.
  await here.setLocalDescription();
  if (here.localDescription) await there.setRemoteDescription(here.localDescription);
  await there.setLocalDescription();
  if (there.localDescription) await here.setRemoteDescription(there.localDescription);
  const close = () => {
    here.close();
    there.close();
  };
  return { track: await arrived, close };
}

/** How long sound is under way, beside the same sound between the same pages without a relay. */
async function timeSound(): Promise<Figure> {
  const meet = await openHall(['ann', 'ben']);
  const { addTransceiver } = RTCPeerConnection.prototype;
  let sent: MediaStreamTrack | undefined;
  // Wraps the browser's own method to get hold of the first track that is sent, which the client
  // keeps to itself. The call is passed on unchanged, and the original is put back once sound has
  // arrived.
  RTCPeerConnection.prototype.addTransceiver = function (what, ...more) {
    if (what instanceof MediaStreamTrack) sent ??= what;
    return addTransceiver.call(this, what, ...more);
  };
  const [ann, ben] = [meet('ann', 440), meet('ben', 660)];
  await ann.join();
  await ben.join();
  // Ben's view of the call: the sound of the first other person he has, or undefined until there
  // is one.
  const heard = () => ben.client.participants.joined.toArray()[0]?.audioTrack;
  await until(heard);
  RTCPeerConnection.prototype.addTransceiver = addTransceiver;
  const relayed = heard();
  if (!sent || !relayed) throw new Error('Nothing was sent');
  const direct = await sendDirectly(sent);

  const context = new AudioContext();
  // The sent, relayed and direct tracks are heard in one audio context, so positions in their
  // samples can be compared. The order matters, as the first one serves as the beginning for the
  // other two.
  const ears = [sent, relayed, direct.track].map((track) => {
    const stream = new MediaStream([track]);
    const element = new Audio();
    // Chromium passes the sound of a remote track to Web Audio only while a media element plays it
    // too. Muted, the element does that without being heard.
    element.muted = true;
    element.srcObject = stream;
    void element.play();
    // Over half a second at 48,000 samples a second, longer than the 0.4 seconds from one click to
    // the next.
    const ear = new AnalyserNode(context, { fftSize: 32_768 });
    context.createMediaStreamSource(stream).connect(ear);
    return { ear, element, samples: new Float32Array(ear.fftSize) };
  });
  const period = CLICK_EVERY_S * context.sampleRate;
  const times = { relayed: [] as number[], direct: [] as number[] };
  await wait(3_000);
  for (let round = 0; round < CLICKS; round++) {
    await wait(150);
    // All three are read in one go, without an await in between, so their samples cover nearly the
    // same moment.
    for (const { ear, samples } of ears) ear.getFloatTimeDomainData(samples);
    // A click begins at the first loud sample that has 2,000 quiet ones before it. Without that
    // silence, a later wave of the same click would count, or a click that was cut by the edge of
    // the window.
    const [begun = 0, ...ends] = ears.map(({ samples }) =>
      samples.findIndex(
        (sample, index) =>
          index > 2_000 &&
          Math.abs(sample) > LOUD &&
          samples.subarray(index - 2_000, index).every((each) => Math.abs(each) < LOUD),
      ),
    );
    // The click found may belong to another turn of the loop, so the difference is brought into
    // one period. With a period of 19,200, a beginning at 18,000 and an end at 1,200 differ by
    // -16,800, which becomes 2,400 samples or 50 ms. Delays of a whole period or more can't be
    // told from shorter ones.
    const [first = 0, second = 0] = ends.map(
      (end) => ((((end - begun) % period) + period) % period) / (context.sampleRate / 1_000),
    );
    times.relayed.push(first);
    times.direct.push(second);
  }
  direct.close();
  for (const { element } of ears) element.srcObject = null;
  await context.close();
  for (const one of [ann, ben]) one.close();
  return {
    name: 'sound on its way through the relay, beside between the same pages directly',
    ours: median(times.relayed),
    bare: median(times.direct),
    unit: 'ms',
  };
}

/** Pictures per second of each track of that type, over a while. */
async function watchPictures(callers: ReturnType<typeof createCaller>[], type: string) {
  // Received tracks report framesDecoded and the camera's own report frames, so one function reads
  // both. The caller's index is part of the key, because two callers may have reports with the
  // same id.
  const count = async () => {
    const counts = new Map<string, number>();
    for (const [index, { client }] of callers.entries()) {
      (await client.self.producers[0]?.getStats())?.forEach((entry) => {
        const pictures = entry.framesDecoded ?? entry.frames;
        if (entry.type === type && entry.kind === 'video') {
          counts.set(`${index} ${entry.id}`, pictures ?? 0);
        }
      });
    }
    return counts;
  };
  const before = await count();
  const begun = performance.now();
  await wait(WATCHED_MS);
  const after = await count();
  const seconds = (performance.now() - begun) / 1_000;
  // Divides by the time that really passed, as the reading takes time as well. From 90 to 240
  // pictures in 5 seconds is 30 a second.
  return [...after].map(([id, pictures]) => (pictures - (before.get(id) ?? 0)) / seconds);
}

async function countPictures(): Promise<Figure> {
  const names = ['ann', 'ben', 'cat', 'dan', 'eve'];
  const meet = await openHall(names);
  const callers = names.map((name, index) => meet(name, 300 + 70 * index));
  for (const { join } of callers) await join();
  // The first two people turn on their cameras, and the other three just watch.
  for (const { client } of callers.slice(0, 2)) await client.self.enableVideo();
  const shown = () =>
    callers.flatMap(({ client }) =>
      client.participants.joined.toArray().filter(({ videoEnabled }) => videoEnabled),
    ).length;
  // Each of the two cameras is seen by the four others, which makes 8. Measuring sooner would miss
  // some of the tracks.
  await until(() => shown() === 8);
  await wait(2_000);
  // Both are watched over the same seconds, so a dip in the cameras shows on both sides.
  const [received, taken] = await Promise.all([
    watchPictures(callers, 'inbound-rtp'),
    watchPictures(callers, 'media-source'),
  ]);
  for (const { close } of callers) close();
  return {
    name: 'pictures a second with five people and two cameras, beside the cameras’ own',
    ours: Math.min(...received),
    bare: Math.min(...taken),
    unit: 'count',
  };
}

/**
 * Joins and pictures use the steady voices, since hearing a person by pitch needs a lasting tone.
 * These are restored before the clicks take their place, which the timing of sound needs.
 */
export default async function benchCall(): Promise<Figure[]> {
  const voices = giveVoices();
  const joins = await timeJoins();
  const pictures = await countPictures();
  await voices.restore();
  const clicks = giveVoices(click);
  const sound = await timeSound();
  await clicks.restore();
  return [joins, sound, pictures];
}
