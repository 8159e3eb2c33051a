/** Where moderators want people to go. Each of a person's windows follows by itself. */
import type { Backend } from '#backend/local/shared/backend.ts';
import type { VoiceModeration } from '#backend/records/voice.ts';

type Move = NonNullable<VoiceModeration['move']>;

/** How long somebody who was moved has to follow. They are silent meanwhile. */
export const MOVE_MS = 10_000;

type Held = Move & { state: 'new' | 'seen' | 'followed' };

export type Moves = ReturnType<typeof createMoves>;

export function createMoves({ now }: Pick<Backend, 'now'>) {
  /** "<server>/<person>" */
  const moves = new Map<string, Held>();
  let latest = 0;

  /** Two of them within a millisecond are still two. */
  function nextTime() {
    latest = Math.max(now(), latest + 1);
    return latest;
  }

  function find(serverId: string, personId: string): Held | undefined {
    const key = `${serverId}/${personId}`;
    const held = moves.get(key);
    if (held && held.at + MOVE_MS > now()) return held;
    moves.delete(key);
  }

  return {
    of(serverId: string, personId: string): Move | undefined {
      const { state: _, ...move } = find(serverId, personId) ?? {};
      return 'at' in move ? move : undefined;
    },

    set(serverId: string, personId: string, channel: Omit<Move, 'at'>) {
      moves.set(`${serverId}/${personId}`, { at: nextTime(), ...channel, state: 'new' });
    },

    /** They have left one channel, and aren't in the other yet. */
    isUnderWay: (serverId: string, personId: string) =>
      ['new', 'seen'].includes(find(serverId, personId)?.state ?? ''),

    /** The person has seen it. */
    settle(serverId: string, personId: string, at: number) {
      const held = find(serverId, personId);
      if (held?.at === at) held.state = 'seen';
    },

    /**
     * The person has come to a channel. Tells whether they have to go on: what was decided while they were
     * on their way still holds, but nobody is kept where they don't want to stay.
     */
    arrive(serverId: string, personId: string, channelId: string): boolean {
      const held = find(serverId, personId);
      if (!held) return false;
      if (held.channelId === channelId) held.state = 'followed';
      else if (held.state !== 'new') moves.delete(`${serverId}/${personId}`);
      else {
        held.at = nextTime();
        return true;
      }
      return false;
    },
  };
}
