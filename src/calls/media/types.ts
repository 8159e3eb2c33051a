/**
 * What the media of a call look like to whoever controls and draws it.
 *
 * One `SfuClient` is one join: `sfu-client.ts` makes it, and it is thrown away after `leave`. What it
 * sends passes the steps of `noise.ts` and `gate.ts`, what the others send goes to `playback.ts`, and
 * `use-connection.ts` tells how good the way is.
 */
import type { SfuTrackListing, SfuTracks } from '#backend/records/voice.ts';
import type { Release } from '#common/releases.ts';
import type { Emitter } from '#src/calls/media/emitter.ts';

/** Where the call is. A conversation's has "dm:" and its id for `channelId`, and no server. */
export type SfuRoom = { channelId: string; serverId?: string; dm?: boolean };

export type SfuPerson = { id: string; name: string };

/** What the browser itself does to the microphone. */
export type Processing = {
  echoCancellation: boolean;
  noiseSuppression: boolean;
  autoGainControl: boolean;
};

/** A step that the microphone passes on its way out. It may fail, and then isn't in the chain. */
export type AudioMiddleware = (context: AudioContext) => Promise<AudioNode>;

/**
 * Brings the list of who is in the room, at once and after every change; nothing once the person may
 * not see it any more.
 */
export type RosterSource = (
  room: SfuRoom,
  listen: (listings: readonly SfuTrackListing[] | undefined) => void,
) => Release;

export type SfuOptions = {
  /** Where the relay is; without it, at the backend. */
  prefix?: string;
  headers?: Record<string, string>;
  /** Without it, the backend's live list. */
  watch?: RosterSource;
};

/** "left" on one's own account, "kicked" off the roster, or "failed" to reach the relay again. */
export type LeftState = 'left' | 'failed' | 'kicked';

export type CreateSfuClient = (
  room: SfuRoom,
  person: SfuPerson,
  processing: Processing,
  /** Called while joined whenever the session or what is sent changes; not by `join` itself. */
  announce: (peer: string, tracks: SfuTracks) => void,
  options?: SfuOptions,
) => SfuClient;

export type SfuClient = {
  readonly room: SfuRoom;
  readonly self: SfuSelf;
  readonly participants: { readonly joined: Joined };
  /** "reconnecting" while the relay can't be reached, else what the connection itself says. */
  readonly meta: Emitter<{ socketConnectionUpdate: [{ state: ConnectionState }] }>;
  /** What is sent now: whoever announces the person passes it on. */
  readonly sending: SfuTracks;
  /**
   * Opens the microphone unless a middleware already has, and resolves once sound can flow. It is
   * muted until `self.enableAudio`, which may be called before. Fails when the microphone can't be
   * opened, the relay refuses (an `RpcError`, whose message is for the person), or the client leaves
   * meanwhile. Whoever gives up on it calls `leave`.
   */
  join(): Promise<void>;
  /** Somebody doubts that the relay can be reached. */
  check(): void;
  /** Ends everything at once, whatever is still under way. A second call does nothing. */
  leave(state?: LeftState): void;
};

export type ConnectionState = RTCPeerConnectionState | 'reconnecting';

export type SelfEvents = {
  audioUpdate: [{ audioEnabled: boolean }];
  videoUpdate: [{ videoEnabled: boolean }];
  screenShareUpdate: [{ screenShareEnabled: boolean }];
  deviceUpdate: [{ device: MediaDeviceInfo }];
  roomLeft: [{ state: LeftState }];
  /** It was unplugged, and no other can be opened. It comes back by itself once there is one. */
  microphoneLost: [{ failure: unknown }];
};

/** The person at this window. */
export type SfuSelf = Emitter<SelfEvents> & {
  readonly customParticipantId: string;
  readonly name: string;
  /** The line to the relay; empty before there is one, and another one after an outage. */
  readonly peerId: string;
  readonly audioEnabled: boolean;
  readonly videoEnabled: boolean;
  readonly videoTrack: MediaStreamTrack | undefined;
  readonly screenShareEnabled: boolean;
  readonly screenShareTracks: ScreenTracks;
  /** The chosen devices; none for the system's own. */
  readonly device: MediaDeviceInfo | undefined;
  readonly speaker: MediaDeviceInfo | undefined;
  /** The microphone before its chain, for `applyConstraints`. */
  readonly rawAudioTrack: MediaStreamTrack | undefined;
  /** What the call's statistics are read from. */
  readonly producers: readonly { kind: 'audio'; getStats(): Promise<RTCStatsReport> }[];

  enableAudio(): Promise<void>;
  disableAudio(): Promise<void>;
  /** Fails with the browser's own error when there is no camera, or it may not be used. */
  enableVideo(): Promise<void>;
  disableVideo(): Promise<void>;
  /** Asks for the screen; fails as `captureScreen` does. */
  enableScreenShare(): Promise<void>;
  disableScreenShare(): Promise<void>;

  /**
   * Puts a step at the chain's end, or right before another one. The chain that stands goes on until
   * the new one does, so a gate is never missing for a moment: to switch noise suppression in a call,
   * add it before the gate, or remove it, and leave the gate alone. Changes wait for each other. Who
   * fails leaves the chain as it was.
   */
  addAudioMiddleware(step: AudioMiddleware, before?: AudioMiddleware): Promise<{ success: true }>;
  removeAudioMiddleware(step: AudioMiddleware): Promise<void>;

  /** What the browser itself does to the microphone. */
  setProcessing(processing: Processing): Promise<void>;

  getAudioDevices(): Promise<MediaDeviceInfo[]>;
  getSpeakerDevices(): Promise<MediaDeviceInfo[]>;
  /** A microphone that can't be opened leaves the old one in use. */
  setDevice(device: MediaDeviceInfo): Promise<void>;
  getCurrentDevices(): {
    audio: MediaDeviceInfo | undefined;
    speaker: MediaDeviceInfo | undefined;
    video: undefined;
  };
};

export type ScreenTracks = {
  video?: MediaStreamTrack | undefined;
  audio?: MediaStreamTrack | undefined;
};

export type ParticipantEvents = {
  audioUpdate: [{ audioEnabled: boolean }];
  videoUpdate: [{ videoEnabled: boolean }];
  screenShareUpdate: [{ screenShareEnabled: boolean }];
};

/** Another window in the call. */
export type SfuParticipant = Emitter<ParticipantEvents> & {
  /** Its line to the relay. */
  readonly id: string;
  /** The person's own id. */
  readonly customParticipantId: string;
  readonly userId: string;
  readonly name: string;
  readonly audioEnabled: boolean;
  readonly audioTrack: MediaStreamTrack | undefined;
  readonly videoEnabled: boolean;
  readonly videoTrack: MediaStreamTrack | undefined;
  readonly screenShareEnabled: boolean;
  readonly screenShareTracks: ScreenTracks;
};

/** The others in the call, in the order in which they came. Their own events come by here too. */
export type Joined = Emitter<
  Record<
    'participantJoined' | 'participantLeft' | 'audioUpdate' | 'videoUpdate' | 'screenShareUpdate',
    [SfuParticipant]
  >
> & {
  readonly size: number;
  readonly map: ReadonlyMap<string, SfuParticipant>;
  toArray(): SfuParticipant[];
};

export type GateConfig = {
  mode: 'voice' | 'push-to-talk';
  /** The threshold follows the noise of the room. */
  auto: boolean;
  /** In dB, where it doesn't. */
  threshold: number;
  /** How long the gate stays open after the key was let go, in ms. */
  releaseDelay: number;
};

/** Made once by `createGate`, for all calls of a window. It keeps the noise of the room in mind. */
export type MicGate = {
  middleware: AudioMiddleware;
  configure(config: GateConfig): void;
  hold(kind: 'push-to-talk' | 'push-to-mute', down: boolean): void;
  /** How loud the others hear the person now, in dB; -100 while the gate is closed. */
  sent(): number;
  onLevel(listener: (level: number, open: boolean, threshold: number) => void): Release;
};

export type PlaybackLevels = {
  deafened: boolean;
  /** How loud each person is, by their id: 0 to 2, where 1 is unchanged. */
  volumes: Readonly<Record<string, number>>;
  /** Whom the person has muted for themselves. */
  mutes: readonly string[];
  /** Whose shared screen is being watched: only its sound is heard. */
  watching: string | undefined;
};

/** Made by `createPlayback` once a call is joined. */
export type CallPlayback = {
  set(levels: PlaybackLevels): void;
  /** How loud somebody speaks, in dB, whatever is heard of them here; -100 for silence. */
  level(userId: string): number;
  /** The last speaker was unplugged: this stays silent for good, and only another one is heard. */
  isLost(): boolean;
  close(): void;
};

/** What `useConnection` gives of a call; nothing before the first sample. */
export type ConnectionStats = {
  quality: 'good' | 'fair' | 'poor';
  /** In ms. */
  ping?: number;
  /** In per cent, and in ms: known only while sound goes out. */
  loss?: number;
  jitter?: number;
};
