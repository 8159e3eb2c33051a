/**
 * The person's one call: where they are, who hears them, and what they do there.
 *
 * What is decided stands in the view, and the microphone and the loudspeakers follow it. Whatever
 * belongs to a call ends with it, at any stage of joining.
 */
import type { Settings } from '#app/stores/settings.store.ts';
import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { announce, beListed } from '#src/calls/controller/be-listed.ts';
import { followLine } from '#src/calls/controller/follow-line.ts';
import { followPlace } from '#src/calls/controller/follow-place.ts';
import { keepCompany } from '#src/calls/controller/keep-company.ts';
import { obeyModerators } from '#src/calls/controller/obey-moderators.ts';
import { offerShares } from '#src/calls/controller/offer-shares.ts';
import { createTimes, openLine } from '#src/calls/controller/open-line.ts';
import { ring } from '#src/calls/controller/ring.ts';
import { shareScreen } from '#src/calls/controller/share-screen.ts';
import type { CallMedia, VoiceIo } from '#src/calls/controller/voice-io.ts';
import {
  describeVoiceError,
  toastScreenBlocked,
  toastVoiceError,
  type VoiceProblem,
} from '#src/calls/controller/voice-problem.ts';
import {
  type CallPerson,
  isDeafened,
  isMuted,
  type VoiceTarget,
  type VoiceView,
} from '#src/calls/controller/voice-view.ts';
import type { CallPlayback, LeftState, SfuClient } from '#src/calls/media/types.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type Call = {
  readonly target: VoiceTarget;
  readonly releases: ReturnType<typeof createReleases>;
  /** It goes on only if somebody in particular comes. */
  readonly waits: boolean;
  client?: SfuClient;
  /** Those that it goes by. */
  settings?: Settings;
  playback?: CallPlayback;
};

/** Nothing of a call. */
const NOWHERE = {
  target: undefined,
  connected: false,
  reconnecting: false,
  serverMuted: false,
  serverDeafened: false,
  sharing: false,
  callOpen: false,
  watching: undefined,
  calling: undefined,
  awaited: undefined,
  leftBy: undefined,
} satisfies Partial<VoiceView>;

/** The person's own choices, before they have made any. */
const UNDECIDED = { selfMuted: false, deafened: false };

const DISCONNECTED = 'You were disconnected from voice';

type Wishes = Partial<Pick<VoiceView, 'callOpen' | 'watching' | 'calling' | 'awaited'>>;
type CallOptions = {
  /** Somebody is in the call already: nobody is rung. */
  going?: boolean;
  /** Without an answer, the call ends. */
  wait?: boolean;
};

export type Voice = ReturnType<typeof createVoice>;

export function createVoice(io: VoiceIo) {
  const { cue, prefs } = io;
  const watchers = createWatchers();
  let view: VoiceView = { ...NOWHERE, ...UNDECIDED, openingShare: false };
  let call: Call | undefined;
  let media: CallMedia | undefined;
  let isTalking = false;

  function set(patch: Partial<VoiceView>) {
    view = { ...view, ...patch };
    follow();
    watchers.notify();
  }

  /** Brings what is heard, here and there, in line with what is decided. */
  function follow() {
    if (!view.connected || !call?.client) return;
    const { self } = call.client;
    const speaks = !isMuted(view);
    if (self.audioEnabled !== speaks) {
      // It takes effect at once; what fails is a connection that is lost anyway.
      (speaks ? self.enableAudio() : self.disableAudio()).catch(() => {});
    }
    const { userVolumes: volumes, userMutes: mutes } = prefs.get();
    call.playback?.set({ deafened: isDeafened(view), volumes, mutes, watching: view.watching });
  }

  /** Leaves the call, or ends the joining, and lets go of all that was opened for it. */
  function end(failed?: VoiceView['failed']) {
    const ended = call;
    call = undefined;
    ended?.releases.release();
    set({ ...NOWHERE, failed });
  }

  async function join(target: VoiceTarget, wishes: Wishes = {}, waits = false): Promise<boolean> {
    if (call?.target.channelId === target.channelId) {
      set(wishes);
      return view.connected;
    }
    end();
    const own: Call = { target, waits, releases: createReleases() };
    call = own;
    set({ target, ...wishes });
    const isCurrent = () => call === own;
    const time = createTimes();
    let outcome: Parameters<typeof time.log>[0] = 'canceled';
    /** The backend doesn't let the person be there, or not any longer. */
    const refuse = ({ message }: Error) => {
      if (!isCurrent()) return;
      cue('leave');
      end();
      toast.error(message);
    };
    try {
      followPlace(own, io, {
        named(names) {
          const shown = keepEqual(view.target, { ...target, ...names });
          if (isCurrent() && shown !== view.target) set({ target: shown });
        },
        lost: () => isCurrent() && losePlace(own),
      });
      const allowed = target.serverId === undefined ? undefined : obey(own, target.serverId);
      media ??= await io.loadMedia();
      if (!isCurrent()) return false;
      configureGate(media);
      const chosen = prefs.get();
      own.settings = chosen;
      const client = media.createClient(
        { channelId: target.dm ? `dm:${target.channelId}` : target.channelId, ...roomOf(target) },
        io.me(),
        processingOf(chosen),
        () => void announce(io, target, client, refuse),
      );
      own.client = client;
      own.releases.add(() => hangUp(client));
      client.self.on('roomLeft', ({ state }) => isCurrent() && lose(own, state));
      // The line may be lost again before all else is ready.
      followLine({ client, releases: own.releases }, { get: () => view, set }, io);
      await Promise.all([openLine(client, media, chosen, time), allowed]);
      if (!isCurrent()) return false;
      enter(own, client, media, refuse);
      outcome = 'connected';
      return true;
    } catch (error) {
      if (isCurrent()) {
        outcome = 'failed';
        fail(target, describeVoiceError("Couldn't join voice", error, 'microphone'));
      }
      return false;
    } finally {
      time.log(outcome);
    }
  }

  function obey({ releases, target }: Call, serverId: string) {
    const moveTo = (next: VoiceTarget) => void join(next);
    const options = { target: { ...target, serverId }, releases, get: () => view, set, moveTo };
    return obeyModerators(options, io);
  }

  /** From here on the others hear the person, and they the others. */
  function enter(
    own: Call,
    client: SfuClient,
    { createPlayback }: CallMedia,
    refuse: (refusal: Error) => void,
  ) {
    const { target, releases, waits } = own;
    const hear = () => {
      own.playback?.close();
      own.playback = createPlayback(client);
    };
    hear();
    releases.add(() => own.playback?.close());
    set({ connected: true, ...(!waits && { calling: undefined, awaited: undefined }) });
    cue('join');
    // Somebody who was asked for their microphone may have changed them meanwhile.
    applyPrefs();

    const joined = { target, client, releases };
    beListed(joined, io, refuse);
    const control = { get: () => view, subscribe: watchers.add, set, leave, watch };
    keepCompany(joined, control, io);
    offerShares(joined, control);

    const { self } = client;
    self.on('screenShareUpdate', ({ screenShareEnabled: sharing }) => {
      set({ sharing });
      cue(sharing ? 'stream-start' : 'stream-stop');
      io.rpc.voice.live({ peer: self.peerId, live: sharing }).catch(() => {});
    });
    self.on('videoUpdate', ({ videoEnabled }) => {
      if (videoEnabled) openCall();
    });
    // Whoever plugs their headset in again, or only now, wants to use it.
    const look = () => {
      if (own.playback?.isLost()) {
        hear();
        follow();
      }
      takeChosenDevices(self);
    };
    io.devices.addEventListener('devicechange', look);
    releases.add(() => io.devices.removeEventListener('devicechange', look));
    self.on('microphoneLost', ({ failure }) => {
      toastVoiceError('Your microphone is gone', failure, { device: 'microphone' });
    });
    self.on('deviceUpdate', ({ device: { kind, deviceId } }) => {
      if (kind === 'audioinput') prefs.save({ inputDevice: deviceId });
      if (kind === 'audiooutput') prefs.save({ outputDevice: deviceId });
    });
  }

  function hangUp(client: SfuClient) {
    const { peerId: peer } = client.self;
    client.leave();
    if (peer) io.rpc.voice.left({ peer }).catch(() => {});
  }

  const fail = (target: VoiceTarget, problem: VoiceProblem) => end({ target, problem });

  /** The client gave up by itself. */
  function lose({ target }: Call, state: LeftState) {
    // While joining, the join itself fails, and says why.
    if (state === 'left' || !view.connected) return;
    cue('leave');
    if (state === 'kicked') {
      end();
      toast.error(DISCONNECTED);
      return;
    }
    fail(target, {
      title: 'Lost connection to voice',
      description: "The call couldn't get back by itself. Check your connection, then rejoin.",
    });
  }

  function losePlace({ target }: Call) {
    leave();
    // Whoever is out of a conversation has left it themselves.
    if (target.dm) return;
    toast.error(DISCONNECTED, {
      description: "That channel isn't there any more, or you can't see it.",
    });
  }

  function leave() {
    if (!call) return;
    cue('leave');
    end();
  }

  /** Rings the people of a conversation, unless the person is in its call already. */
  function callPeople(
    target: VoiceTarget,
    who: CallPerson,
    { going = false, wait = true }: CallOptions = {},
  ): Promise<boolean> {
    if (going || call?.target.channelId === target.channelId) return join(target, SHOWN);
    const joining = join(target, { ...SHOWN, calling: who }, wait);
    const own = call;
    if (own) {
      const end = ring({ target, who, isCurrent: () => call === own, wait, leave }, io);
      own.releases.add(end);
    }
    return joining;
  }

  /** Comes to whoever rang. */
  const answer = (target: VoiceTarget, from: CallPerson) =>
    join(target, { ...SHOWN, awaited: from }, target.pair);

  function toggleMute() {
    if (view.serverMuted) return;
    const muted = !isMuted(view);
    cue(muted ? 'mute' : 'unmute');
    // Whoever wants to be heard wants to hear, too.
    set(muted ? { selfMuted: true } : { selfMuted: false, deafened: false });
  }

  function toggleDeafen() {
    const deafened = !view.deafened;
    cue(deafened ? 'deafen' : 'undeafen');
    set({ deafened });
  }

  /** A key that counts for as long as it is held. */
  function hold(kind: 'push-to-talk' | 'push-to-mute', down: boolean) {
    if (kind === 'push-to-talk' && down !== isTalking) {
      isTalking = down;
      cue(down ? 'ptt-on' : 'ptt-off');
    }
    media?.gate.hold(kind, down);
  }

  const inCall = () => (view.connected ? call?.client : undefined);

  async function toggleCamera(): Promise<void> {
    const client = inCall();
    if (!client) return;
    const { self } = client;
    try {
      await (self.videoEnabled ? self.disableVideo() : self.enableVideo());
    } catch (error) {
      // Whoever has left meanwhile needs no camera.
      if (inCall() !== client) return;
      toastVoiceError("Couldn't turn on your camera", error, {
        device: 'camera',
        retry: toggleCamera,
      });
    }
  }

  async function toggleShare(): Promise<void> {
    const client = inCall();
    if (!client || view.openingShare) {
      const why = client ? 'already opening' : call?.client ? 'not connected' : 'no meeting';
      console.info('Screen share press skipped', why);
      return;
    }
    const { self } = client;
    if (self.screenShareEnabled) return self.disableScreenShare();
    await shareScreen(self, {
      access: io.screenAccess,
      mac: /Mac/.test(navigator.userAgent),
      now: io.clock.now,
      opening: (openingShare) => set({ openingShare }),
      blocked: toastScreenBlocked,
      failed(error) {
        if (inCall() !== client) return;
        if (error) {
          toastVoiceError("Couldn't share your screen", error, {
            device: 'screen',
            retry: toggleShare,
          });
          return;
        }
        toast.error("Couldn't share your screen", {
          description: 'Try again. If it keeps happening, restart Plenora.',
          action: { label: 'Retry', onClick: toggleShare },
        });
      },
    });
  }

  /** Shows somebody's screen, and joins their call first where that is another one. */
  async function watch(target: VoiceTarget, userId: string): Promise<void> {
    await join(target, { watching: userId, callOpen: false });
  }

  function openCall() {
    if (call) set(SHOWN);
  }

  function configureGate({ gate }: CallMedia) {
    const { inputMode, autoSensitivity, sensitivity, pushToTalkDelay } = prefs.get();
    gate.configure({
      mode: inputMode,
      auto: autoSensitivity,
      threshold: sensitivity,
      releaseDelay: pushToTalkDelay,
    });
  }

  /** Changed settings hold in the call that is on. */
  function applyPrefs() {
    if (media) configureGate(media);
    const { self } = inCall() ?? {};
    if (!self || !media || !call?.settings) return;
    const before = call.settings;
    const now = prefs.get();
    call.settings = now;
    const { gate, noise } = media;

    const processed = processingOf(before);
    const processing = keepEqual(processed, processingOf(now));
    if (processing !== processed) self.setProcessing(processing).catch(warn);
    if (now.enhancedNoise !== before.enhancedNoise) {
      const changed = now.enhancedNoise
        ? self.addAudioMiddleware(noise, gate.middleware)
        : self.removeAudioMiddleware(noise);
      changed.catch(warn);
    }
    const { inputDevice, outputDevice } = now;
    const isOther = inputDevice !== before.inputDevice || outputDevice !== before.outputDevice;
    if (isOther) takeChosenDevices(self);
    follow();
  }

  function takeChosenDevices(self: SfuClient['self']) {
    const { inputDevice, outputDevice } = prefs.get();
    const isInUse = self.rawAudioTrack?.getSettings().deviceId === inputDevice;
    if (inputDevice && !isInUse) {
      choose(self, inputDevice, self.getAudioDevices()).catch(warn);
    }
    if (outputDevice) choose(self, outputDevice, self.getSpeakerDevices()).catch(warn);
  }

  return {
    get: () => view,
    subscribe: watchers.add,

    /** The joined call itself, for what draws its sound and pictures. */
    meeting: inCall,
    gate: () => media?.gate,

    /** Runs for as long as the person is signed in, and leaves their call at the end. */
    start(): Release {
      const stop = prefs.watch(applyPrefs);
      const leaveWithPage = () => end();
      io.page.addEventListener('pagehide', leaveWithPage);
      applyPrefs();
      return () => {
        stop();
        io.page.removeEventListener('pagehide', leaveWithPage);
        end();
        set(UNDECIDED);
      };
    },

    join,
    leave,
    call: callPeople,
    answer,
    toggleMute,
    toggleDeafen,
    toggleCamera,
    toggleShare,
    hold,
    watch,
    openCall,
    /** Hides the call, or the screen that is being watched. The call itself goes on. */
    stopWatching() {
      if (view.watching !== undefined || view.callOpen) set(HIDDEN);
    },
    dismissFailed: () => set({ failed: undefined }),

    /** How loud somebody speaks, in dB; -100 for silence. */
    level(userId: string): number {
      const client = inCall();
      if (userId !== client?.self.customParticipantId) return call?.playback?.level(userId) ?? -100;
      return isMuted(view) ? -100 : (media?.gate.sent() ?? -100);
    },
  };
}

const warn = (error: unknown) => console.warn("[voice] couldn't change the call", error);

const SHOWN = { callOpen: true, watching: undefined };
const HIDDEN = { callOpen: false, watching: undefined };

const roomOf = ({ dm, serverId }: VoiceTarget) =>
  dm ? { dm } : serverId === undefined ? {} : { serverId };

type Processing = Record<'echoCancellation' | 'noiseSuppression' | 'autoGainControl', boolean>;

const processingOf = ({ echoCancellation, noiseSuppression, autoGainControl }: Processing) => ({
  echoCancellation,
  noiseSuppression,
  autoGainControl,
});

async function choose(
  self: SfuClient['self'],
  deviceId: string,
  devices: Promise<MediaDeviceInfo[]>,
) {
  const device = (await devices).find((each) => each.deviceId === deviceId);
  if (device) await self.setDevice(device);
}
