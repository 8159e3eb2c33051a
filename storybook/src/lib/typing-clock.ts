/** Tells when people stop counting as typing: each has a lease that ends by itself. */
export function typingClock(typers: readonly { until: number }[], now: () => number = Date.now) {
  return {
    subscribe(notify: () => void) {
      const begun = now();
      const timers = typers
        .filter(({ until }) => until > begun)
        .map(({ until }) => setTimeout(notify, until - begun + 1));
      return () => {
        for (const timer of timers) clearTimeout(timer);
      };
    },

    /** The end of the latest lease that is over, or 0. */
    read(): number {
      const current = now();
      return Math.max(0, ...typers.map(({ until }) => until).filter((until) => until <= current));
    },
  };
}
