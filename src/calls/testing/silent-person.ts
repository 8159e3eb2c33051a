/** Somebody who calls in Node.js: all is real but their sound and pictures, of which there are none. */
import { onTestFinished } from 'vitest';
import settingsStore from '#app/stores/settings.store.ts';
import type { Clock } from '#realtime/clock.ts';
import { createVoice } from '#src/calls/controller/create-voice.ts';
import type { CallMedia } from '#src/calls/controller/voice-io.ts';
import { Emitter } from '#src/calls/media/emitter.ts';
import { Participants } from '#src/calls/media/participants.ts';
import { createRoster } from '#src/calls/media/roster.ts';
import type { CreateSfuClient, SfuClient, SfuSelf } from '#src/calls/media/types.ts';
import { watchLiveOf } from '#src/calls/media/watch-live.ts';
import { notifyRings } from '#src/calls/views/incoming-calls.ts';
import { openPage, type TestPage } from '#src/testing/open-page.ts';

type Person = { id: string; name: string; address: string };

/** One window of theirs. Open two for somebody with two devices. */
export function openSilentPerson({ address, ...me }: Person, clock: Clock) {
  // The address goes to the page alone; what is left of the person, id and name, becomes `me`,
  // which the voice controller and the returned object use.
  const page = openPage(address);
  const { live, rpc, backendUrl } = page;
  const cues: string[] = [];
  const cue = (name: string) => void cues.push(name);
  const media = silentMedia({ live, backendUrl });
  // Holds the client made last, so that `company` can look into it. Until the voice has asked for
  // one it is undefined, and `company` then gives undefined rather than an empty list.
  let client: SfuClient | undefined;
  const createClient: CreateSfuClient = (...room) => {
    client = media.createClient(...room);
    return client;
  };
  const voice = createVoice({
    me: () => me,
    live,
    rpc,
    // The wrapper has to come after the spread: in the other order the plain `createClient` of
    // `media` would win, and `client` would never be set.
    loadMedia: async () => ({ ...media, createClient }),
    prefs: { get: () => settingsStore.initial, watch: () => () => {}, save() {} },
    cue,
    clock,
    page: new EventTarget(),
    devices: new EventTarget(),
    isOnline: () => true,
    screenAccess: async () => 'granted',
  });
  onTestFinished(voice.start());

  const answered: string[] = [];
  onTestFinished(
    notifyRings({
      live,
      rpc,
      clock,
      cue,
      current: () => voice.get().target?.channelId,
      watchCurrent: voice.subscribe,
      lookOf: ({ name }) => ({ name }),
      onAnswer: (dmId) => void answered.push(dmId),
    }),
  );
  return {
    ...{ ...me, rpc, voice, cues, page },
    /** The names of the others in the call, as far as this window knows. */
    company: () => client?.participants.joined.toArray().map(({ name }) => name),
  };
}

function silentMedia(link: Pick<TestPage, 'live' | 'backendUrl'>): CallMedia {
  // Both the noise step and the gate's middleware reject when they are called, so a test that
  // tries to process sound here fails with this message.
  const node = () => Promise.reject(new Error('Nothing sounds here'));
  return {
    createClient: silentClients(link),
    createPlayback: () => ({ set() {}, level: () => -100, isLost: () => false, close() {} }),
    noise: node,
    gate: {
      middleware: node,
      configure() {},
      hold() {},
      sent: () => -100,
      onLevel: () => () => {},
    },
  };
}

const silentClients =
  ({ live, backendUrl }: Pick<TestPage, 'live' | 'backendUrl'>): CreateSfuClient =>
  (room, { id, name }, _processing, announce) => {
    const joined = new Participants();
    // Does nothing until `join` has put the real ending in its place, so `leave` may be called on
    // a client that never joined.
    let endWatch = () => {};
    // Gives the function that `enableAudio` or `disableAudio` will be. It may name `self`, which
    // is declared further down, because it reads it only when called.
    const set = (audioEnabled: boolean) => async () => {
      self.audioEnabled = audioEnabled;
    };
    const self = Object.assign(new Emitter(), {
      customParticipantId: id,
      name,
      peerId: '',
      audioEnabled: false,
      screenShareEnabled: false,
      enableAudio: set(true),
      disableAudio: set(false),
      addAudioMiddleware: async () => ({ success: true }),
      getAudioDevices: async () => [],
    });
    const roster = createRoster({
      joined,
      // Asked for anew each time, since the id is empty when the roster is made and known only
      // after `join`.
      peerId: () => self.peerId,
      pull: () => () => {},
      speakUp: () => announce(self.peerId, {}),
      onKicked() {},
    });
    return {
      room,
      self: self as unknown as SfuSelf,
      participants: { joined },
      meta: new Emitter(),
      sending: {},
      async join() {
        const address = backendUrl(`/api/voice/sfu/sessions?room=${room.channelId}`);
        const answer = await fetch(address, { method: 'POST', body: '{}' });
        // The id is stored before the watch begins, because the roster reads it through `peerId`
        // and `speakUp` once events come in.
        self.peerId = (await answer.json()).session;
        endWatch = watchLiveOf(live)(room, roster.listen);
      },
      check() {},
      leave() {
        endWatch();
        roster.stop();
      },
    };
  };
