/**
 * Lets features do things at their time.
 *
 * It looks again each second in place of waiting for the next thing: a computer that slept, or whose
 * time was changed, would make that wait wrong.
 */
const LOOK_MS = 1_000;
const LATE_MS = 60_000;

export type Clock = ReturnType<typeof createClock>;

export function createClock(now: () => number) {
  const looks = new Set<{ look: () => void }>();
  const timer = setInterval(() => {
    for (const { look } of [...looks]) {
      try {
        look();
      } catch (failure) {
        // What couldn't be done or saved now is still due in a second.
        console.error('[backend]', failure);
      }
    }
  }, LOOK_MS);
  timer.unref();

  return {
    /** Calls this each second, for it to see what is due by now. */
    watch(look: () => void) {
      const entry = { look };
      looks.add(entry);
      return () => {
        looks.delete(entry);
      };
    },

    /** Whether its time passed while the program was off, so that it is skipped. */
    isMissed: (due: number) => now() - due > LATE_MS,

    close: () => clearInterval(timer),
  };
}
