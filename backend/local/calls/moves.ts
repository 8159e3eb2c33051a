/** Where moderators want people to go. Each of a person's windows follows by itself. */
import type { Backend } from '#backend/local/shared/backend.ts';
import type { VoiceModeration } from '#backend/records/voice.ts';

type Move = NonNullable<VoiceModeration['move']>;

export type Moves = ReturnType<typeof createMoves>;

export function createMoves({ now }: Backend) {
  /** "<server>/<person>" */
  const moves = new Map<string, Move>();
  let latest = 0;

  return {
    of: (serverId: string, personId: string) => moves.get(`${serverId}/${personId}`),

    set(serverId: string, personId: string, channel: Omit<Move, 'at'>) {
      // Two of them within a millisecond are still two.
      latest = Math.max(now(), latest + 1);
      moves.set(`${serverId}/${personId}`, { at: latest, ...channel });
    },

    /** The person has seen it. */
    settle(serverId: string, personId: string, at: number) {
      const key = `${serverId}/${personId}`;
      if (moves.get(key)?.at === at) moves.delete(key);
    },
  };
}
