import type { VoiceRosterEntry } from '#backend/records/voice.ts';

/** Voice channel id to who is in it. */
export type VoiceRoster = Readonly<Record<string, readonly VoiceRosterEntry[]>>;

/** Whether anything in there runs out by itself. */
export const runsOut = (entries: readonly VoiceRosterEntry[]) =>
  entries.some(({ until, liveUntil }) => (until ?? liveUntil) !== undefined);

/** A roster without what has run out: people who are gone, and screens no longer shared. */
export function rosterAt(roster: VoiceRoster, now: number): VoiceRoster {
  const over = (until: number | undefined) => until !== undefined && until <= now;
  const present = (entries: readonly VoiceRosterEntry[]) =>
    entries
      .filter(({ until }) => !over(until))
      .map((entry) => (entry.live && over(entry.liveUntil) ? { ...entry, live: false } : entry));
  return Object.fromEntries(
    Object.entries(roster).map(([channelId, entries]) => [channelId, present(entries)]),
  );
}
