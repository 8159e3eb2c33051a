/** One person's presence in a call: what they send, and what of the others arrives. */
import type { SfuTracks } from '#backend/records/voice.ts';
import { createTurns } from '#common/turns.ts';
import { captureScreen } from '#src/calls/media/capture-screen.ts';
import { Emitter } from '#src/calls/media/emitter.ts';
import { createMicChain } from '#src/calls/media/mic-chain.ts';
import { Participants } from '#src/calls/media/participants.ts';
import { createRoster } from '#src/calls/media/roster.ts';
import { createSlots, type Slots } from '#src/calls/media/slots.ts';
import { createTrackClient, type Push, type TrackClient } from '#src/calls/media/track-client.ts';
import type {
  ConnectionState,
  CreateSfuClient,
  LeftState,
  ScreenTracks,
  SelfEvents,
  SfuSelf,
} from '#src/calls/media/types.ts';
import { watchLive } from '#src/calls/media/watch-live.ts';
import { createWay } from '#src/calls/media/way.ts';
import { backendUrl } from '#src/lib/backend/link.ts';

const CAMERA = { maxBitrate: 800_000, maxFramerate: 30 };
const SCREEN = { maxBitrate: 2_500_000, maxFramerate: 30 };

/** Without an answer by then, the browser finds the way by itself. */
const ICE_SERVERS_MS = 4_000;

/**
 * Joins the parts of a call together: the chain delivers the microphone, the track client carries
 * it and fetches the others, the slots hold camera and screen, and the roster turns the list into
 * participants. They reach each other through callbacks that read `self`, `tracks` and `slots`
 * when called, since the last two exist only after the relay was set up in `enter`.
 */
export const createSfuClient: CreateSfuClient = (
  room,
  person,
  processing,
  announce,
  { prefix = backendUrl('/api/voice/sfu'), headers, watch = watchLive } = {},
) => {
  const joined = new Participants();
  const meta = new Emitter<{ socketConnectionUpdate: [{ state: ConnectionState }] }>();
  // Is only ever rejected. Whatever races against it stops waiting as soon as the call is left.
  const left = Promise.withResolvers<never>();
  // Nobody may be waiting for it.
  left.promise.catch(() => {});
  const connected = Promise.withResolvers<void>();
  // Camera and screen have a queue each, so that switching one on and off quickly runs in order
  // without holding up the other.
  const inCameraTurn = createTurns();
  const inShareTurn = createTurns();
  let hasLeft = false;
  let tracks: TrackClient | undefined;
  let slots: Slots | undefined;
  // The name is missing until the push has been given one, and until then the microphone isn't
  // announced.
  let mic: { push: Push; name?: string } | undefined;
  let micTrack: MediaStreamTrack | undefined;
  let endWatch = () => {};

  // Losing the way shows as reconnecting, and only giving up ends the call. `connected` is settled
  // by the first time the way is there, and later times change nothing.
  const way = createWay((state) => {
    if (state === 'given up') return leave('failed');
    if (state === 'there') connected.resolve();
    meta.emit('socketConnectionUpdate', {
      state: state === 'there' ? 'connected' : 'reconnecting',
    });
  });

  const chain = createMicChain({
    processing,
    // On the first opening there may be no push yet. Then the track is only kept, and `enter`
    // sends it. Later ones, after a change of steps or device, take its place in the push that
    // stands.
    async onTrack(track, raw) {
      micTrack = track;
      self.rawAudioTrack = raw;
      await mic?.push.replace(track);
    },
    onLost: (failure) => self.emit('microphoneLost', { failure }),
  });

  const self = Object.assign(new Emitter<SelfEvents>(), {
    customParticipantId: person.id,
    name: person.name,
    peerId: '',
    audioEnabled: false,
    videoEnabled: false,
    videoTrack: undefined as MediaStreamTrack | undefined,
    screenShareEnabled: false,
    screenShareTracks: {} as ScreenTracks,
    device: undefined as MediaDeviceInfo | undefined,
    speaker: undefined as MediaDeviceInfo | undefined,
    rawAudioTrack: undefined as MediaStreamTrack | undefined,
    producers: [] as SfuSelf['producers'],

    enableAudio: () => setMic(true),
    disableAudio: () => setMic(false),
    enableVideo: () => inCameraTurn(() => setCamera(true)),
    disableVideo: () => inCameraTurn(() => setCamera(false)),
    enableScreenShare: () => inShareTurn(() => setShare(true)),
    disableScreenShare: () => inShareTurn(() => setShare(false)),

    // Puts the step in front of `before`, or last if that is missing or not in the chain. With [a,
    // b], adding x before b gives [a, x, b].
    async addAudioMiddleware(...[step, before]: Parameters<SfuSelf['addAudioMiddleware']>) {
      await chain.change((steps) => {
        const at = before ? steps.indexOf(before) : -1;
        return steps.toSpliced(at < 0 ? steps.length : at, 0, step);
      });
      return { success: true } as const;
    },
    removeAudioMiddleware: (step: Parameters<SfuSelf['removeAudioMiddleware']>[0]) =>
      chain.change((steps) => steps.filter((each) => each !== step)),

    setProcessing: chain.process,
    getAudioDevices: () => devicesOf('audioinput'),
    getSpeakerDevices: () => devicesOf('audiooutput'),
    async setDevice(device: MediaDeviceInfo) {
      if (device.kind === 'audioinput') {
        // Throws if the device can't be opened, so neither `device` nor the event tells of a
        // microphone that isn't in use.
        await chain.choose(device);
        self.device = device;
      }
      if (device.kind === 'audiooutput') self.speaker = device;
      self.emit('deviceUpdate', { device });
    },
    getCurrentDevices: (): ReturnType<SfuSelf['getCurrentDevices']> => ({
      audio: self.device,
      speaker: self.speaker,
      video: undefined,
    }),
  }) satisfies SfuSelf;

  const roster = createRoster({
    joined,
    peerId: () => self.peerId,
    pull: (session, name, arrived) => tracks?.pull({ session, name }, arrived) ?? (() => {}),
    speakUp() {
      announceTracks();
      tracks?.check();
    },
    onKicked: () => leave('kicked'),
  });

  // With the microphone muted and a camera on, only the camera is in it.
  function sending(): SfuTracks {
    // Muted, it isn't listed, and so the others see it.
    const voice = self.audioEnabled && mic?.name ? { mic: mic.name } : {};
    return { ...voice, ...slots?.names() };
  }

  function announceTracks() {
    if (!self.peerId || hasLeft) return;
    console.info(`[sfu] sending ${JSON.stringify(sending())}`);
    announce(self.peerId, sending());
  }

  // Gives undefined after a timeout, a failure or a refusal, so that joining goes on without the
  // servers.
  async function findIceServers(): Promise<RTCIceServer[] | undefined> {
    try {
      const signal = AbortSignal.timeout(ICE_SERVERS_MS);
      const response = await fetch(`${prefix}/generate-ice-servers`, { headers, signal });
      return response.ok ? (await response.json()).iceServers : undefined;
    } catch {
      // The browser finds a way without them, or there is none.
    }
  }

  async function reachRelay() {
    const iceServers = await findIceServers();
    // `leave` has already closed what there was, so a client made now would never be closed.
    if (hasLeft) return;
    tracks = createTrackClient({
      prefix,
      headers,
      room: room.channelId,
      iceServers,
      onConnection(connection) {
        self.producers = [{ kind: 'audio', getStats: () => connection.getStats() }];
      },
      way,
      // Who was let in before was sent away since.
      onRefused(refusal) {
        // Comes before `leave`, which rejects with a general error: the first rejection counts, so
        // whoever is joining learns of the refusal itself.
        left.reject(refusal);
        leave('kicked');
      },
    });
    slots = createSlots({ push: tracks.push, onRenamed: announceTracks });
  }

  async function enter() {
    await Promise.all([reachRelay(), chain.open().then(way.wait)]);
    if (hasLeft || !tracks || !micTrack) return;
    const sent = Promise.withResolvers<void>();
    // Who joins muted sends nothing from the start.
    const encodings = [{ active: self.audioEnabled }];
    // May be called again with another session. Then the others still know the old one, so what is
    // sent is announced anew under the new one.
    const push = tracks.push(micTrack, encodings, ({ session, name }) => {
      const hasMoved = self.peerId !== '' && self.peerId !== session;
      self.peerId = session;
      if (mic) mic.name = name;
      if (hasMoved) announceTracks();
      sent.resolve();
    });
    mic = { push };
    // The list is followed only once the own session is known, as the roster tells this window
    // from the others by it.
    await Promise.all([sent.promise, connected.promise]);
    if (!hasLeft) endWatch = watch(room, roster.listen);
  }

  async function setMic(on: boolean) {
    if (self.audioEnabled === on) return;
    // Set before anything is awaited, so a second call in the meantime compares with the newest
    // wish. The event and the announcement don't wait for the push either, but its failure still
    // reaches the caller.
    self.audioEnabled = on;
    // Paused, it sends no packets at all.
    const changed = mic?.push.setActive(on);
    self.emit('audioUpdate', { audioEnabled: on });
    announceTracks();
    await changed;
  }

  async function setCamera(on: boolean) {
    // Before the relay is set up there are no slots, and the request passes without effect.
    if (on === self.videoEnabled || hasLeft || !slots) return;
    let track: MediaStreamTrack | undefined;
    if (on) {
      const video = { width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 30 } };
      track = keep(await navigator.mediaDevices.getUserMedia({ video })).getVideoTracks()[0];
      if (!track) throw new Error('No camera');
      // It was unplugged.
      track.onended = () => void self.disableVideo();
      // The state changes only after this, so a failure to send leaves the camera shown as off.
      await goOut(slots.send('camera', track, CAMERA));
    } else {
      slots.rest('camera');
    }
    self.videoEnabled = on;
    self.videoTrack = track;
    self.emit('videoUpdate', { videoEnabled: on });
    announceTracks();
  }

  async function setShare(on: boolean) {
    if (on === self.screenShareEnabled || hasLeft || !slots) return;
    let shared: ScreenTracks = {};
    if (on) {
      const stream = keep(await captureScreen());
      const [video] = stream.getVideoTracks();
      const [audio] = stream.getAudioTracks();
      if (!video) throw new Error('No screen');
      // Asks the browser to keep text and edges sharp, rather than the motion smooth.
      video.contentHint = 'detail';
      // The system has a button of its own that ends it.
      video.onended = () => void self.disableScreenShare();
      const sending = [slots.send('screen', video, SCREEN)];
      // The sound is optional: not every shared screen comes with it.
      if (audio) sending.push(slots.send('screenAudio', audio));
      await goOut(Promise.all(sending));
      shared = { video, audio };
    } else {
      slots.rest('screen');
      slots.rest('screenAudio');
    }
    self.screenShareEnabled = on;
    self.screenShareTracks = shared;
    self.emit('screenShareUpdate', { screenShareEnabled: on });
    announceTracks();
  }

  /** Without a way, it is on all the same, and the others see it as soon as there is one. */
  async function goOut(sent: Promise<unknown>) {
    // Whichever comes first: it was sent, the way was lost, or the call was left, which throws. If
    // the way was lost, the caller carries on, and the tracks are announced again once they are
    // out.
    const isOut = await Promise.race([
      sent.then(() => true),
      way.whenLost().then(() => false),
      left.promise,
    ]);
    if (!isOut) void sent.then(announceTracks);
  }

  /** What a device brings after the person has left is let go. */
  function keep(stream: MediaStream) {
    // The person may have left while the browser was still asking for permission. Without this the
    // camera would stay on after the call.
    if (!hasLeft) return stream;
    for (const track of stream.getTracks()) track.stop();
    throw new Error('The call was left');
  }

  function leave(state: LeftState = 'left') {
    if (hasLeft) return;
    console.info(`[sfu] leaving: ${state}`);
    // Set before anything is closed, so that whatever the closing sets off finds the call already
    // left. Only the first reason is told.
    hasLeft = true;
    way.close();
    endWatch();
    tracks?.close();
    roster.stop();
    slots?.stop();
    chain.close();
    // Ends a `join` that still waits. After a refusal it is rejected already, and this changes
    // nothing.
    left.reject(new Error('The call was left'));
    self.emit('roomLeft', { state });
  }

  return {
    room,
    self,
    participants: { joined },
    meta,
    // Worked out at each reading, so it follows muting and new names.
    get sending() {
      return sending();
    },
    // Leaving ends the wait with a rejection, even if the microphone or the relay never answers.
    join: () => Promise.race([enter(), left.promise]),
    check: () => tracks?.check(),
    leave,
  };
};

async function devicesOf(kind: MediaDeviceKind) {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices.filter((device) => device.kind === kind);
}
