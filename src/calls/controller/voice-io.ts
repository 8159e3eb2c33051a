import type { Settings } from '#app/stores/settings.store.ts';
import type { Release } from '#common/releases.ts';
import type { Clock } from '#realtime/clock.ts';
import type { QueryStore } from '#realtime/query-store.ts';
import type { createRpc } from '#realtime/rpc.ts';
import type { CallPerson, VoiceTarget, VoiceView } from '#src/calls/controller/voice-view.ts';
import type {
  AudioMiddleware,
  CallPlayback,
  CreateSfuClient,
  MicGate,
  SfuClient,
} from '#src/calls/media/types.ts';
import type { CueName } from '#src/sounds/play-cue.ts';

/** What sound and pictures need. It is loaded with the first call. */
export type CallMedia = {
  createClient: CreateSfuClient;
  createPlayback(client: SfuClient): CallPlayback;
  noise: AudioMiddleware;
  /** One for all calls. */
  gate: MicGate;
};

/** What lies outside the controller. */
export type VoiceIo = {
  me(): CallPerson;
  live: Pick<QueryStore, 'query'>;
  rpc: Pick<ReturnType<typeof createRpc>, 'voice'>;
  loadMedia(): Promise<CallMedia>;
  prefs: {
    get(): Settings;
    watch(listener: () => void): Release;
    save(patch: Partial<Settings>): void;
  };
  cue(name: CueName): void;
  clock: Clock;
  /** Tells of "online", "offline" and "pagehide". */
  page: EventTarget;
  /** Tells of "devicechange". */
  devices: EventTarget;
  isOnline(): boolean;
  screenAccess(): Promise<string>;
};

/** A call that is joined. Whatever follows it ends with it, by `releases`. */
export type JoinedCall = {
  readonly target: VoiceTarget;
  readonly client: SfuClient;
  readonly releases: { add(release: Release): void };
};

/** What those who follow a call do to it. */
export type CallControl = {
  get(): VoiceView;
  subscribe(notify: () => void): Release;
  set(patch: Partial<VoiceView>): void;
  leave(): void;
  watch(target: VoiceTarget, userId: string): Promise<void>;
};
