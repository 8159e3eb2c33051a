import { revealBox } from '#weftkit/core/foundation/focus/reveal.ts';

/** Scrolls the nearest scroller around an element so that it shows; `stop` is the last one asked. */
export const revealInList = (element: HTMLElement, stop?: Element) =>
  revealBox(element.parentElement, () => element.getBoundingClientRect(), stop);
