import { useMemo } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import { rosterAt, runsOut, type VoiceRoster } from '#src/chat/room/voice-roster.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useNow } from '#storybook/src/hooks/use-now.ts';
import { botFaces } from '#storybook/src/lib/look/bot-faces.ts';

const ROSTER_MS = 15_000;

const NOBODY: string[] = [];
const NO_BOTS: RoomBot[] = [];
const NO_VOICE: VoiceRoster = {};

/** Who is in a room: people online, people in its voice channels, and bots. */
export function useRoomPeople(room: string, channelId: string | undefined) {
  const isServer = !room.startsWith('dm:');
  const online = useQuery('presence.room', { room }).data ?? NOBODY;
  const { data: roster } = useQuery('voice.roster', { serverId: room }, { enabled: isServer });
  // Each look draws the whole room anew.
  const now = useNow(ROSTER_MS, isServer && !!roster && Object.values(roster).some(runsOut));
  const voice = useMemo(
    () => (isServer && roster ? rosterAt(roster, now) : NO_VOICE),
    [isServer, roster, now],
  );

  const listed = useQuery('bots.list', { room });
  const botIdentities = listed.data ?? NO_BOTS;
  // Here rather than in an effect: the avatars of this very drawing look them up.
  for (const { id, face } of botIdentities) if (face) botFaces.set(id, face);

  return {
    online,
    voice,
    botIdentities,
    /** Those that belong to the shown channel. */
    bots: useMemo(
      () => botIdentities.filter((bot) => worksIn(bot, channelId)),
      [botIdentities, channelId],
    ),
    /** Known, or not to be had. */
    botsReady: !listed.loading,
  };
}

const worksIn = ({ channel_id, home, groups }: RoomBot, channelId: string | undefined) =>
  channelId !== undefined &&
  (channel_id === channelId || home === channelId || !!groups?.includes(channelId));
