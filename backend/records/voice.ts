import type { PersonRecord } from '#backend/records/person.ts';

/** Somebody in a voice channel. */
export type VoiceRosterEntry = PersonRecord & {
  /** Silenced or deafened by a moderator. */
  mute: boolean;
  deaf: boolean;
  /** They share their screen, until `liveUntil` where that is set. */
  live: boolean;
  liveUntil?: number;
  /** The entry counts until then; without it, for good. */
  until?: number;
};
