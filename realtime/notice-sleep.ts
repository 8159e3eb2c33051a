import { type Clock, every } from '#realtime/clock.ts';
import type { Surroundings } from '#realtime/surroundings.ts';
import type { Release } from '#src/lib/releases.ts';
import { createWatchers } from '#src/lib/watchers.ts';

const CHECK_MS = 1000;
// The timers of a page that nobody sees run only once a minute.
const SLEPT_MS = 90_000;

/** Also says "online" after the machine was asleep: no event tells of that on every system. */
export function noticeSleep(surroundings: Surroundings, clock: Clock): Surroundings {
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
    on(event, run) {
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
