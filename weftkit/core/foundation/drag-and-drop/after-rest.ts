// Later than that, a timer waited for a page that stood still.
const LATE_MS = 20;

// The browser tells of a mouse with the next picture, and of a finger two later.
const PICTURES = 3;

/**
 * Runs once a press has rested for so long, unless it's released before.
 *
 * A page that stood still meanwhile hears only with its next pictures that the pointer went on, or was let
 * go: it waits for that, or whoever swipes on a busy machine would hold what they only touched.
 */
export function afterRest(run: () => void, ms: number) {
  const due = performance.now() + ms;
  let frame = 0;
  const runAfter = (pictures: number) => {
    if (pictures) frame = requestAnimationFrame(() => runAfter(pictures - 1));
    else run();
  };
  const timer = setTimeout(() => {
    runAfter(performance.now() - due < LATE_MS ? 0 : PICTURES);
  }, ms);
  return () => {
    clearTimeout(timer);
    cancelAnimationFrame(frame);
  };
}
