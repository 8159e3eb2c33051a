/**
 * Lets the page's styles animate what comes and goes.
 *
 * An element that enters carries `data-starting-style` for a frame, to say where it comes from; one
 * that leaves carries `data-ending-style` until its animations are over.
 */
import { whenFinished } from '#weftkit/core/foundation/motion/finished.ts';

const STARTING = 'data-starting-style';
const ENDING = 'data-ending-style';

/** Exits that are over, but still carry their attributes for a moment. */
const cleanups = new WeakMap<Element, () => void>();

export function writeOpen(element: Element, open: boolean) {
  element.toggleAttribute('data-open', open);
  element.toggleAttribute('data-closed', !open);
}

/** Starts the enter. Gives its cancel. */
export function animateIn(element: Element, done?: () => void) {
  cleanups.get(element)?.();
  const before = transitionsIn(element);
  element.setAttribute(STARTING, '');
  // An element at rest jumps to where it comes from, rather than moving there first.
  if (!before.some(({ effect }) => targetOf(effect) === element)) {
    for (const transition of transitionsIn(element)) {
      if (!before.some((earlier) => isSame(earlier, transition))) transition.finish();
    }
  }

  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopWaiting = () => {};
  const frame = requestAnimationFrame(() => {
    timer = setTimeout(() => {
      element.removeAttribute(STARTING);
      if (done) stopWaiting = whenFinished(element, done);
    });
  });
  return () => {
    cancelAnimationFrame(frame);
    clearTimeout(timer);
    stopWaiting();
    element.removeAttribute(STARTING);
  };
}

/** Ends at once what the page's styles animate on an element because it's shown anew. */
export function skipEntrance(element: Element) {
  for (const animation of element.getAnimations()) {
    // One that never ends can't be finished.
    if (Number.isFinite(animation.effect?.getComputedTiming().endTime)) animation.finish();
  }
}

/**
 * Starts the exit, and calls `done` when the element can go. Nothing in it can be used meanwhile.
 * Gives the cancel, which leaves the element as it was.
 */
export function animateOut(element: Element, done: () => void) {
  cleanups.get(element)?.();
  const wasInert = element.hasAttribute('inert');
  element.removeAttribute(STARTING);
  element.setAttribute(ENDING, '');
  element.setAttribute('inert', '');
  let othersWrote = false;
  const writes = new MutationObserver(() => {
    othersWrote = true;
  });
  writes.observe(element, { attributeFilter: ['inert'] });

  let frame = 0;
  let cleaned = false;
  const cleanUp = () => {
    if (cleaned) return;
    cleaned = true;
    cancelAnimationFrame(frame);
    cleanups.delete(element);
    element.removeAttribute(ENDING);
    othersWrote ||= writes.takeRecords().length > 0;
    writes.disconnect();
    if (!othersWrote) element.toggleAttribute('inert', wasInert);
  };

  let animates = false;
  const stopWaiting = whenFinished(element, () => {
    if (animates) {
      // The caller unmounts it within this frame; until then it has to look as it ended.
      cleanups.set(element, cleanUp);
      frame = requestAnimationFrame(() => {
        frame = requestAnimationFrame(cleanUp);
      });
    } else {
      cleanUp();
    }
    done();
  });
  animates = true;
  return () => {
    stopWaiting();
    cleanUp();
  };
}

const transitionsIn = (element: Element) =>
  element
    .getAnimations({ subtree: true })
    .filter((animation) => animation instanceof CSSTransition);

const targetOf = (effect: AnimationEffect | null) =>
  effect instanceof KeyframeEffect && !effect.pseudoElement ? effect.target : null;

const isSame = (a: CSSTransition, b: CSSTransition) =>
  a.transitionProperty === b.transitionProperty &&
  a.effect instanceof KeyframeEffect &&
  b.effect instanceof KeyframeEffect &&
  a.effect.target === b.effect.target &&
  a.effect.pseudoElement === b.effect.pseudoElement;
