/*
 * Tells who is in a voice channel by joining three sources: the backend's roster for the server,
 * the clock, and the person's own connection. Entries that have run out are dropped as time
 * passes, without waiting for new data. The person is added locally while they are connected but
 * not yet listed.
 */
import { useMemo } from 'react';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { VoiceRosterEntry } from '#backend/records/voice.ts';
import { useVoice } from '#src/calls/controller/voice.ts';
import { rosterAt, runsOut } from '#src/chat/room/voice-roster.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePlace } from '#src/workspace/place.ts';
import { useNow } from '#storybook/src/hooks/use-now.ts';

const LOOK_MS = 15_000;
/**
 * One shared array, so an empty channel gives the same reference on each render and the memo below
 * holds.
 */
const NOBODY: readonly VoiceRosterEntry[] = [];

type Voiced = Pick<ChannelRecord, '_id' | 'server_id'>;

/** Whether the person is in that very channel. */
export const useIsIn = (channelId: string) =>
  useVoice(({ connected, target }) => connected && target?.channelId === channelId);

/** Who is in a voice channel. The person stands there as soon as they are, too. */
export function useRoster({ _id: id, server_id: serverId }: Voiced): readonly VoiceRosterEntry[] {
  const { data: entries = NOBODY } = useQuery(
    'voice.roster',
    { serverId },
    { pick: (roster) => roster[id] ?? NOBODY },
  );
  const now = useNow(LOOK_MS, runsOut(entries));
  const me = usePlace((place) => place.me);
  const isIn = useIsIn(id);
  return useMemo(() => {
    // `rosterAt` works on rosters by channel, so the entries are wrapped under their id and taken
    // out again.
    const present = rosterAt({ [id]: entries }, now)[id] ?? NOBODY;
    const isMissing = isIn && me && !present.some((entry) => entry.id === me.id);
    return isMissing ? [...present, entryOf(me)] : present;
  }, [id, entries, now, isIn, me]);
}

/**
 * Stands in until the backend lists the person, hence with no server mute, deafening or live
 * stream.
 */
const entryOf = (person: PersonRecord): VoiceRosterEntry => ({
  ...person,
  mute: false,
  deaf: false,
  live: false,
});
