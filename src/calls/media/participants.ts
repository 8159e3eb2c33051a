/*
 * Holds what is known of the others in a call and tells of each change twice, first on the
 * participant and then on the collection. The setters store the new value before they emit,
 * because the flags for video and screen are derived from the tracks and listeners read them at
 * once.
 */
import type { SfuTrackListing } from '#backend/records/voice.ts';
import { Emitter } from '#src/calls/media/emitter.ts';
import type {
  Joined,
  ParticipantEvents,
  ScreenTracks,
  SfuParticipant,
} from '#src/calls/media/types.ts';
import type { VideoKind } from '#src/calls/media/video-pulls.ts';

type JoinedEvents = Joined extends Emitter<infer Events> ? Events : never;

export class Participant extends Emitter<ParticipantEvents> implements SfuParticipant {
  readonly id: string;
  readonly customParticipantId: string;
  readonly name: string;
  audioEnabled = false;
  audioTrack: MediaStreamTrack | undefined;
  videoTrack: MediaStreamTrack | undefined;
  screenShareTracks: ScreenTracks = {};

  constructor({ session, userId, name }: SfuTrackListing) {
    super();
    this.id = session;
    this.customParticipantId = userId;
    this.name = name;
  }

  get userId() {
    return this.customParticipantId;
  }

  get videoEnabled() {
    return this.videoTrack !== undefined;
  }

  get screenShareEnabled() {
    return this.screenShareTracks.video !== undefined;
  }
}

/** The others in the call. Each change of one of them is told by the participant, and then here. */
export class Participants extends Emitter<JoinedEvents> implements Joined {
  /**
   * By session, not by user: somebody who comes back has a new entry under a new session.
   */
  readonly map = new Map<string, Participant>();

  get size() {
    return this.map.size;
  }

  toArray() {
    return [...this.map.values()];
  }

  /**
   * Emits even if the flag stays the same. The roster relies on it to tell of a track that arrives
   * after the participant was already shown as speaking.
   */
  setAudio(participant: Participant, audioEnabled: boolean) {
    participant.audioEnabled = audioEnabled;
    participant.emit('audioUpdate', { audioEnabled });
    this.emit('audioUpdate', participant);
  }

  setVideo(participant: Participant, kind: VideoKind, track: MediaStreamTrack | undefined) {
    if (kind === 'camera') {
      participant.videoTrack = track;
      participant.emit('videoUpdate', { videoEnabled: participant.videoEnabled });
      this.emit('videoUpdate', participant);
      return;
    }
    const { video, audio } = participant.screenShareTracks;
    // Replaces one half and keeps the other. Sound alone doesn't count as a shared screen.
    const next = kind === 'screen' ? { video: track, audio } : { video, audio: track };
    participant.screenShareTracks = next;
    participant.emit('screenShareUpdate', { screenShareEnabled: participant.screenShareEnabled });
    this.emit('screenShareUpdate', participant);
  }
}
