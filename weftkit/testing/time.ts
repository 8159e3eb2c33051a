import { expect, onTestFinished, vi } from 'vitest';

/** When time was last held, which is later than the browser's clock says. */
let last = 0;

/**
 * Holds the timers of the page until the test ends. The browser's own time goes on, so input and
 * animations work as ever.
 *
 * `const { wait, soon } = holdTime(); await hover(button); wait(600); await soon(isOpen).toBe(true)`
 */
export function holdTime() {
  const now = Math.ceil(Math.max(last, performance.now()));
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  // It begins at zero, and nothing that the page remembers may lie ahead.
  vi.advanceTimersByTime(now);
  onTestFinished(() => {
    last = performance.now();
    vi.useRealTimers();
  });
  return {
    wait: (ms: number) => {
      vi.advanceTimersByTime(ms);
    },
    /** As `expect.poll`, which would let the held time go on while it waits. */
    soon: <Value>(read: () => Value) => expect.poll(read, { interval: 0 }),
  };
}
