/** What was just made, and may be missing from the backend's lists for a moment. */

import { createWatchers } from '#common/watchers.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';

const AWAIT_MS = 10_000;

export function createAwaited(clock: Clock = systemClock) {
  const ids = new Map<string, number>();
  const watchers = createWatchers();
  let turns = 0;

  return {
    subscribe: watchers.add,
    has: (id: string | undefined) => id !== undefined && ids.has(id),

    /** Called before the person is led to it, or they would be led away again. */
    expect(id: string) {
      const turn = ++turns;
      ids.set(id, turn);
      clock.after(AWAIT_MS, () => {
        if (ids.get(id) !== turn) return;
        ids.delete(id);
        watchers.notify();
      });
      watchers.notify();
    },
  };
}

export type Awaited = ReturnType<typeof createAwaited>;

export const awaited = createAwaited();
export const expectChannel = awaited.expect;
