/** People in a voice channel, all in one page: each with a voice, an ear and a link to the backend. */
import { onTestFinished } from 'vitest';
import { type PageBackend, startPageBackend } from '#backend/local/testing/page-backend.ts';
import { systemClock } from '#realtime/clock.ts';
import { createRpc } from '#realtime/rpc.ts';
import { browserSurroundings } from '#realtime/surroundings.ts';
import { createPlayback } from '#src/calls/media/playback.ts';
import { createSfuClient } from '#src/calls/media/sfu-client.ts';
import type { Processing, SfuRoom } from '#src/calls/media/types.ts';
import { watchLiveOf } from '#src/calls/media/watch-live.ts';
import { openEars } from '#src/calls/testing/hearing.ts';
import { createLink } from '#src/lib/backend/create-link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';

const ears = openEars();

type Voice = Processing & { pitch: number };

/**
 * A server with a voice channel, where every microphone is a steady tone.
 *
 * ```ts
 * const { enter } = await openHall();
 * const ann = await enter('ann', 440);
 * const ben = await enter('ben', 660);
 * await expect.poll(() => ann.listen().hear(660)).toBeGreaterThan(-50);
 * ```
 */
export async function openHall() {
  // Chromium keeps a page silent that nobody has touched.
  await pressKeys('a');
  const devices = giveVoices();
  const backend = await startPageBackend();
  const owner = await backend.newPerson('owner');
  const rpc = createRpc({ baseUrl: owner.address });
  const { serverId } = await rpc.servers.create({ name: 'Choir' });
  const code = await rpc.invites.create({ serverId });
  const channelId = await rpc.channels.create({ serverId, name: 'Hall', type: 'voice' });
  const room: SfuRoom = { channelId, serverId };

  async function meet(name: string, pitch: number) {
    const person = await createCaller(backend, name, room, pitch);
    await person.rpc.invites.join({ code });
    return person;
  }

  return {
    backend,
    /** Who may moderate. */
    rpc,
    room,
    devices,
    /** Somebody who may join, but hasn't. */
    meet,
    async enter(name: string, pitch: number) {
      const person = await meet(name, pitch);
      await person.join();
      return person;
    },
  };
}

function giveVoices() {
  const { mediaDevices } = navigator;
  const getUserMedia = mediaDevices.getUserMedia;
  const studio = new AudioContext();
  const opened: MediaStreamTrack[] = [];

  mediaDevices.getUserMedia = async (constraints) => {
    const { pitch } = (constraints?.audio ?? {}) as Partial<Voice>;
    const stream = pitch ? sing(studio, pitch) : await getUserMedia.call(mediaDevices, constraints);
    opened.push(...stream.getTracks());
    return stream;
  };
  onTestFinished(async () => {
    mediaDevices.getUserMedia = getUserMedia;
    await studio.close();
  });

  /** Microphones and cameras that are still running. */
  return { live: () => opened.filter(({ readyState }) => readyState === 'live').length };
}

function sing(studio: AudioContext, pitch: number) {
  const output = studio.createMediaStreamDestination();
  const tone = new OscillatorNode(studio, { frequency: pitch });
  tone.connect(new GainNode(studio, { gain: 0.3 })).connect(output);
  tone.start();
  return output.stream;
}

async function createCaller(backend: PageBackend, name: string, room: SfuRoom, pitch: number) {
  const person = await backend.newPerson(name);
  const link = createLink({
    fetch: (address, options) => fetch(address, options),
    openSource: (address) => new EventSource(address),
    openSocket: (address) => new WebSocket(address),
    clock: systemClock,
    surroundings: browserSurroundings,
    syncFlag: () => true,
    log: () => {},
  });
  onTestFinished(link.close);
  link.connect(person.address, signedInBridge);
  const { rpc } = link;

  const { channelId } = room;
  const announce = (peer: string, tracks: object) => rpc.voice.joined({ channelId, peer, tracks });
  /** What the backend said no to. */
  const refusals: unknown[] = [];
  // Where the microphone is asked for, this says whose it is.
  const voice: Voice = {
    echoCancellation: false,
    noiseSuppression: false,
    autoGainControl: false,
    pitch,
  };
  const client = createSfuClient(
    room,
    person,
    voice,
    (peer, tracks) => void announce(peer, tracks).catch((failure) => refusals.push(failure)),
    { prefix: link.backendUrl('/api/voice/sfu'), watch: watchLiveOf(link.live) },
  );
  /** How the client has left, if it has. */
  const states: string[] = [];
  client.self.on('roomLeft', ({ state }) => states.push(state));
  onTestFinished(() => client.leave());

  return {
    ...person,
    rpc,
    client,
    refusals,
    states,

    /** As the call's controller does it. */
    async join() {
      await client.self.enableAudio();
      await client.join();
      await announce(client.self.peerId, client.sending);
    },

    /** Opens their speakers. */
    listen() {
      const playback = createPlayback(client);
      onTestFinished(playback.close);
      return { ...playback, hear: ears.newest() };
    },
  };
}
