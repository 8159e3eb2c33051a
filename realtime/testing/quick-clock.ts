import { type Clock, systemClock } from '#realtime/clock.ts';

/** Time that runs faster than the real one: for tests in which a real backend answers. */
export const createQuickClock = (times: number): Clock => ({
  now: () => systemClock.now() * times,
  after: (ms, run) => systemClock.after(ms / times, run),
});
