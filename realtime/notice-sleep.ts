import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import type { Surroundings } from '#realtime/surroundings.ts';

// The timers of a page that nobody sees run only once a minute.
const SLEPT_MS = 90_000;

/**
 * Also says "online" after the machine was asleep: no event tells of that on every system, but each timer
 * that ran meanwhile comes much too late. A timer for this alone would wake a page that nobody touches.
 * `wake` says it at once.
 */
export function noticeSleep(surroundings: Surroundings, clock: Clock) {
  const sleepers = createWatchers();
  let wokenAt = Number.NEGATIVE_INFINITY;

  return {
    clock: {
      now: clock.now,

      after(ms: number, run: () => void) {
        const begun = clock.now();
        return clock.after(ms, () => {
          run();
          // Others slept as well, and one of them has told it.
          if (begun < wokenAt || clock.now() - begun - ms <= SLEPT_MS) return;
          wokenAt = clock.now();
          sleepers.notify();
        });
      },
    } satisfies Clock,

    surroundings: {
      ...surroundings,
      wake: sleepers.notify,

      on(event, run) {
        const release = surroundings.on(event, run);
        if (event !== 'online') return release;
        const leave = sleepers.add(run);
        return () => {
          release();
          leave();
        };
      },
    } satisfies Surroundings & { wake(): void },
  };
}
