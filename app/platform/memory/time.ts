import type { Clock } from '#realtime/clock.ts';

/** Time that passes only when the test says so. */
export function createTime(start = Date.UTC(2030, 0, 1)) {
  let now = start;
  const waiting = new Set<{ at: number; run(): void }>();

  const time = {
    now: () => now,

    after(ms: number, run: () => void) {
      const timer = { at: now + Math.max(0, ms), run };
      waiting.add(timer);
      return () => {
        waiting.delete(timer);
      };
    },

    /** Runs what falls due on the way, letting promises settle after each. */
    async advance(ms: number) {
      const end = now + ms;
      for (;;) {
        // Timers are kept in the order they were set, and sorting keeps that order for equal times.
        const [next] = [...waiting].sort((a, b) => a.at - b.at);
        if (!next || next.at > end) break;
        now = next.at;
        waiting.delete(next);
        next.run();
        await settle();
      }
      now = end;
      await settle();
    },
  } satisfies Clock & Record<string, unknown>;
  return time;
}

/** Resolves once every promise that needs nothing from outside has run its course. */
export const settle = () => new Promise<void>((resolve) => setImmediate(resolve));
