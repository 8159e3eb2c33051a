import type { Release } from '#common/releases.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';

const PACE_MS = 1_000;

/** Marks a channel read at once, and then once a second, however many messages come. */
export function createPacedMarks(mark: (channelId: string) => void, clock: Clock = systemClock) {
  let last = { channelId: '', at: 0 };
  let waiting: { channelId: string; cancel: Release } | undefined;

  function markNow(channelId: string) {
    waiting = undefined;
    last = { channelId, at: clock.now() };
    mark(channelId);
  }

  function drop() {
    waiting?.cancel();
    waiting = undefined;
  }

  return {
    read(channelId: string) {
      if (waiting?.channelId === channelId) return;
      drop();
      const wait = last.channelId === channelId ? last.at + PACE_MS - clock.now() : 0;
      if (wait <= 0) return markNow(channelId);
      waiting = { channelId, cancel: clock.after(wait, () => markNow(channelId)) };
    },

    /** The person looks elsewhere: what comes from now on is unread. */
    drop,

    /** The same, where they have seen all that came until now. */
    leave() {
      const left = waiting?.channelId;
      drop();
      if (left !== undefined) markNow(left);
    },
  };
}
