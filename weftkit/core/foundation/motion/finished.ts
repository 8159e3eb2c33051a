/** Waits for what the page's styles animate. */

// What a style announces and what the browser then runs differ by a frame or two.
const SPARE_MS = 50;

/**
 * Calls `done` when the running animations of an element and all in it are over, at once where there
 * are none. Gives the way to call it off.
 */
export function whenFinished(element: Element, done: () => void) {
  // Those that follow a scroll position have no end.
  const animations = element
    .getAnimations({ subtree: true })
    .filter(({ timeline }) => timeline instanceof DocumentTimeline);
  if (!animations.length) {
    done();
    return () => {};
  }

  let waiting = true;
  const finish = () => {
    if (!waiting) return;
    stop();
    done();
  };
  const stop = () => {
    waiting = false;
    clearTimeout(timer);
  };
  // Some never tell their end, such as one that is paused, or a spinner that turns for ever.
  const longest = Math.max(
    durationOf(getComputedStyle(element)),
    durationOf(getComputedStyle(element, '::backdrop')),
    remaining(animations),
  );
  const timer = setTimeout(finish, longest + SPARE_MS);
  Promise.allSettled(animations.map(({ finished }) => finished)).then(finish);
  return stop;
}

type Timing = Pick<
  CSSStyleDeclaration,
  | 'transitionDuration'
  | 'transitionDelay'
  | 'animationDuration'
  | 'animationDelay'
  | 'animationIterationCount'
>;

/** The longest time in milliseconds that a computed style gives its transitions and animations. */
export function durationOf(style: Timing): number {
  const transitionDelays = listOf(style.transitionDelay);
  const animationDelays = listOf(style.animationDelay);
  const counts = listOf(style.animationIterationCount);
  const ends = [
    0,
    ...listOf(style.transitionDuration).map(
      (duration, index) => timeOf(duration) + timeOf(at(transitionDelays, index)),
    ),
    ...listOf(style.animationDuration).map((duration, index) => {
      const count = Number.parseFloat(at(counts, index));
      return (
        timeOf(duration) * (Number.isNaN(count) ? 1 : count) + timeOf(at(animationDelays, index))
      );
    }),
  ];
  return Math.max(...ends);
}

/** The longest time in milliseconds that any of them still has to run. */
export function remaining(animations: readonly Animation[]): number {
  const left = animations.map(({ effect, currentTime }) => {
    const end = Number(effect?.getComputedTiming().endTime ?? 0);
    return Number.isFinite(end) ? end - Number(currentTime ?? 0) : 0;
  });
  return Math.max(0, ...left);
}

const listOf = (value: string) => value.split(',').map((entry) => entry.trim());

/** Shorter lists repeat. */
const at = (list: readonly string[], index: number) => list[index % list.length] ?? '';

function timeOf(text: string) {
  const time = Number.parseFloat(text) || 0;
  return text.endsWith('ms') ? time : time * 1000;
}
