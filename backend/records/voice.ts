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

/** Under which names somebody sends what; a kind that isn't being sent is absent. */
export type SfuTracks = { mic?: string; camera?: string; screen?: string; screenAudio?: string };

/** One window that is in a call. Somebody who came with two windows is listed twice. */
export type SfuTrackListing = {
  /** Its line to the relay, by which it announced itself. */
  session: string;
  userId: string;
  name: string;
  tracks: SfuTracks;
};

/** What moderators have decided about the person themselves. */
export type VoiceModeration = {
  mute: boolean;
  deaf: boolean;
  /** Where they are to go. `at` tells one move from the next. */
  move?: { at: number; channelId: string; channelName: string };
};

/** What goes on in the call of a conversation. */
export type DmCallState = {
  /** Who is ringing the others. */
  ring?: { by: string };
  peers: { id: string }[];
};

/** Somebody is calling the person. */
export type IncomingRing = {
  dmId: string;
  /** When it began, by the backend's clock: it tells this ring from the next, not how long it lasts. */
  at: number;
  from: { id: string; name: string };
};

/** How much free voice time a server has used this month. Without `capHours` there is no limit. */
export type VoiceUsage = { usedHours: number; capHours?: number; near: boolean };
