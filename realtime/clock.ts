import type { Release } from '#common/releases.ts';

/** Time, passed in so that a test can let an hour pass at once. */
export type Clock = {
  /** Epoch milliseconds. */
  now(): number;
  /** Runs once after `ms`, unless released before. */
  after(ms: number, run: () => void): Release;
};

export const systemClock: Clock = {
  now: () => Date.now(),
  after(ms, run) {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
};

export function every(clock: Clock, ms: number, run: () => void): Release {
  let release = clock.after(ms, tick);
  function tick() {
    release = clock.after(ms, tick);
    run();
  }
  return () => release();
}

/** Resolves when the time is over. */
export const wait = (clock: Clock, ms: number) =>
  new Promise<void>((resolve) => {
    clock.after(ms, resolve);
  });
