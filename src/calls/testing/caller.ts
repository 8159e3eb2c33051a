/** Somebody in a voice channel, with a voice, an ear and a link to the backend of their own. */
import { systemClock } from '#realtime/clock.ts';
import { browserSurroundings } from '#realtime/surroundings.ts';
import { createPlayback } from '#src/calls/media/playback.ts';
import { createSfuClient } from '#src/calls/media/sfu-client.ts';
import type { CreateSfuClient, Processing, SfuRoom } from '#src/calls/media/types.ts';
import { watchLiveOf } from '#src/calls/media/watch-live.ts';
import { openEars } from '#src/calls/testing/hearing.ts';
import { createLink } from '#src/lib/backend/create-link.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';

const ears = openEars();

type Voice = Processing & { pitch: number };

/** Makes every microphone a steady tone or something else, until `restore`. Cameras stay as they are. */
export function giveVoices(sing = hum) {
  const { mediaDevices } = navigator;
  const getUserMedia = mediaDevices.getUserMedia;
  const studio = new AudioContext();
  const opened: MediaStreamTrack[] = [];

  mediaDevices.getUserMedia = async (constraints) => {
    const { pitch } = (constraints?.audio ?? {}) as Partial<Voice>;
    const stream = pitch
      ? record(sing(studio, pitch))
      : await getUserMedia.call(mediaDevices, constraints);
    opened.push(...stream.getTracks());
    return stream;
  };

  return {
    /** How many microphones and cameras are still running. */
    live: () => opened.filter(({ readyState }) => readyState === 'live').length,

    async restore() {
      mediaDevices.getUserMedia = getUserMedia;
      await studio.close();
    },
  };
}

const hum = (studio: AudioContext, pitch: number): AudioScheduledSourceNode =>
  new OscillatorNode(studio, { frequency: pitch });

function record(source: AudioScheduledSourceNode) {
  const studio = source.context as AudioContext;
  const output = studio.createMediaStreamDestination();
  source.connect(new GainNode(studio, { gain: 0.3 })).connect(output);
  source.start();
  return output.stream;
}

export type Person = { id: string; name: string; address: string };

/** A link to the backend for one of several people in a page. */
export function linkFor({ address }: Person) {
  const link = createLink({
    fetch: (address, options) => fetch(address, options),
    openSource: (address) => new EventSource(address),
    openSocket: (address) => new WebSocket(address),
    clock: systemClock,
    surroundings: browserSurroundings,
    syncFlag: () => true,
    log: () => {},
  });
  link.connect(address, signedInBridge);
  return link;
}

/** Makes clients for whoever sings that pitch, over their own link. */
export const clientsFor =
  (link: ReturnType<typeof linkFor>, pitch: number): CreateSfuClient =>
  (room, person, _processing, announce) => {
    // Where the microphone is asked for, this says whose it is.
    const voice: Voice = {
      echoCancellation: false,
      noiseSuppression: false,
      autoGainControl: false,
      pitch,
    };
    const prefix = link.backendUrl('/api/voice/sfu');
    return createSfuClient(room, person, voice, announce, {
      prefix,
      watch: watchLiveOf(link.live),
    });
  };

export function createCaller(person: Person, room: SfuRoom, pitch: number) {
  const link = linkFor(person);
  const { rpc } = link;
  const { channelId } = room;
  const announce = (peer: string, tracks: object) => rpc.voice.joined({ channelId, peer, tracks });
  /** What the backend said no to. */
  const refusals: unknown[] = [];
  const processing = { echoCancellation: false, noiseSuppression: false, autoGainControl: false };
  const client = clientsFor(link, pitch)(
    room,
    person,
    processing,
    (peer, tracks) => void announce(peer, tracks).catch((failure) => refusals.push(failure)),
  );
  /** How the client has left, if it has. */
  const states: string[] = [];
  client.self.on('roomLeft', ({ state }) => states.push(state));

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

    /** Opens their speakers. `hear` tells how loud a pitch is in them, or all of it. */
    listen: () => ({ ...createPlayback(client), hear: ears.newest() }),

    close() {
      client.leave();
      link.close();
    },
  };
}
