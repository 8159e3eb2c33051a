// Later than that, a timer waited for a page that stood still.
const LATE_MS = 20;

/**
 * Runs once a press has rested for so long, unless it's released before.
 *
 * A page that stood still meanwhile hears with its next picture that the pointer went on, or was let go:
 * it waits for that, or whoever swipes on a busy machine would hold what they only touched.
 */
export function afterRest(run: () => void, ms: number) {
  const due = performance.now() + ms;
  let frame = 0;
  const timer = setTimeout(() => {
    if (performance.now() - due < LATE_MS) run();
    else frame = requestAnimationFrame(run);
  }, ms);
  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
  };
}
