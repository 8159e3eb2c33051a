import type { VoiceRosterEntry } from '#backend/records/voice.ts';

/** Voice channel id to who is in it. */
export type VoiceRoster = Readonly<Record<string, readonly VoiceRosterEntry[]>>;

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
