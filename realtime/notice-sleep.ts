import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { type Clock, every } from '#realtime/clock.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

// Each look wakes a page that nobody touches.
const CHECK_MS = 5000;
// The timers of a page that nobody sees run only once a minute.
const SLEPT_MS = 90_000;

/**
 * Also says "online" after the machine was asleep: no event tells of that on every system. `wake`
 * says it at once.
 */
export function noticeSleep(surroundings: Surroundings, clock: Clock) {
  const sleepers = createWatchers();
  let stop: Release | undefined;

  function start() {
    let last = clock.now();
    return every(clock, CHECK_MS, () => {
      const gap = clock.now() - last;
      last = clock.now();
      if (gap > SLEPT_MS) sleepers.notify();
    });
  }

  return {
    ...surroundings,
    wake: sleepers.notify,

    on(event: Parameters<Surroundings['on']>[0], run: () => void): Release {
      const release = surroundings.on(event, run);
      if (event !== 'online') return release;
      stop ??= start();
      const leave = sleepers.add(run);
      return () => {
        release();
        leave();
        if (sleepers.size()) return;
        stop?.();
        stop = undefined;
      };
    },
  };
}
