/** The backend counts somebody as typing for this long. */
export const TYPING_MS = 4_000;

/**
 * When each piece of news came. Its own time is the backend's: counted by a wrong clock here, people
 * would type for ever or never.
 */
const arrivals = new WeakMap<object, number>();

/** Tells who is typing still: what is heard of each runs out by itself. */
export function typingClock<Typer extends object>(
  typers: readonly Typer[],
  now: () => number = () => performance.now(),
) {
  for (const typer of typers) if (!arrivals.has(typer)) arrivals.set(typer, now());
  const left = (typer: Typer) => (arrivals.get(typer) ?? 0) + TYPING_MS - now();
  let last = typers;

  return {
    subscribe(notify: () => void) {
      const timers = typers
        .map(left)
        .filter((ms) => ms > 0)
        .map((ms) => setTimeout(notify, ms + 1));
      return () => {
        for (const timer of timers) clearTimeout(timer);
      };
    },

    /** The same list until somebody has stopped. */
    read(): readonly Typer[] {
      const current = typers.filter((typer) => left(typer) > 0);
      if (current.length !== last.length) last = current;
      return last;
    },
  };
}
