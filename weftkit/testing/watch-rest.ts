import { expect, onTestFinished } from 'vitest';
import { settled } from '#weftkit/testing/faults.ts';

/** What waits for longer isn't what somebody has just set going. */
const SOON_MS = 500;

/** What is done sets more going, as a search does that waits for the last letter. What goes on for ever isn't waited for. */
const ROUNDS = 3;

/**
 * Knows when all is done that the last step has set going: its requests, what it puts off for a moment,
 * and what moves. Whoever waits for that sees as much on a slow machine as on a quick one.
 */
export function watchRest() {
  const { setTimeout, clearTimeout, fetch } = window;
  const doings = new Set<Promise<unknown>>();
  const note = (doing: Promise<unknown>) => {
    doings.add(doing);
    const end = () => doings.delete(doing);
    doing.then(end, end);
  };
  const ends = new Map<number, () => void>();
  const end = (timer: number) => {
    ends.get(timer)?.();
    ends.delete(timer);
  };

  Object.assign(window, {
    setTimeout(run: (...given: unknown[]) => void, ms = 0, ...given: unknown[]) {
      const timer = setTimeout(() => {
        end(timer);
        run(...given);
      }, ms);
      if (ms <= SOON_MS) note(new Promise<void>((resolve) => ends.set(timer, resolve)));
      return timer;
    },
    clearTimeout(timer: number) {
      end(timer);
      clearTimeout(timer);
    },
    fetch(...request: Parameters<typeof fetch>) {
      const answer = fetch(...request);
      note(answer);
      return answer;
    },
  });
  onTestFinished(() => {
    Object.assign(window, { setTimeout, clearTimeout, fetch });
  });

  return async () => {
    for (let round = 0; round < ROUNDS; round++) {
      await Promise.allSettled(doings);
      await settled();
    }
    await expect.poll(stillLoading).toEqual([]);
  };
}

/** What was spoken stays in its region, however long ago it was loaded. */
const SAYS = ':is([role=status], [role=menuitem]):not([data-weftkit-announcer])';

/** What the page says of what is on its way. */
export const stillLoading = () =>
  [...document.querySelectorAll(SAYS)]
    .filter((status) => /^(Loading|Checking)/.test(status.textContent) && status.checkVisibility())
    .map((status) => status.textContent);
