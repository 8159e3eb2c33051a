import type { Clock } from '#realtime/clock.ts';

/** Lets everything that has already been decided happen: promises, and what they set off. */
export const settle = () => new Promise<void>((resolve) => setTimeout(resolve));

type FakeClock = Clock & {
  /** Lets time pass, with everything that is due on the way. */
  pass(ms: number): Promise<void>;
  /** The machine sleeps: time passes, but nothing runs until it is awake. */
  sleep(ms: number): void;
};

export function createFakeClock(): FakeClock {
  const timers = new Set<{ at: number; run: () => void }>();
  let now = 0;

  const nextUntil = (end: number) =>
    [...timers].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at)[0];

  return {
    now: () => now,

    after(ms, run) {
      const timer = { at: now + ms, run };
      timers.add(timer);
      return () => {
        timers.delete(timer);
      };
    },

    async pass(ms) {
      const end = now + ms;
      await settle();
      for (let timer = nextUntil(end); timer; timer = nextUntil(end)) {
        timers.delete(timer);
        now = Math.max(now, timer.at);
        timer.run();
        await settle();
      }
      now = end;
    },

    sleep(ms) {
      now += ms;
    },
  };
}
