/** Scrolls what lies under a dragged thing while it is held near an edge. */

import type { Point } from '#weftkit/core/foundation/platform/box.ts';
import { scrolls } from '#weftkit/core/foundation/platform/scrolls.ts';

export type AutoScrollOptions = {
  /** How near to the edge, in pixels, it begins. */
  readonly edge?: number;
  /** Pixels a frame, at the very edge. */
  readonly speed?: number;
  /** What to look through: the thing itself. */
  readonly ignore?: () => Element | undefined;
  readonly onScroll?: () => void;
};

export function createAutoScroll({
  edge = 48,
  speed = 18,
  ignore,
  onScroll,
}: AutoScrollOptions = {}) {
  let point: Point | undefined;
  let frame = 0;

  /** How fast to scroll for a pointer at `at`, between `start` and `end`. */
  function speedAt(at: number, start: number, end: number) {
    const band = Math.min(edge, (end - start) / 3);
    if (band <= 0) return 0;
    const into = Math.max(start + band - at, 0) - Math.max(at - (end - band), 0);
    return (-speed * Math.max(-band, Math.min(into, band))) / band;
  }

  /** Whether there was something to scroll. */
  function scrollBy(element: Element, axis: 'x' | 'y', by: number) {
    const side = axis === 'x' ? 'scrollLeft' : 'scrollTop';
    const before = element[side];
    element[side] = before + by;
    return element[side] !== before;
  }

  function step() {
    frame = 0;
    if (!point) return;
    const { x, y } = point;
    const ignored = ignore?.();
    const topmost = document.elementFromPoint(x, y);
    // All of them cost a look through the whole page.
    const under = ignored?.contains(topmost)
      ? document.elementsFromPoint(x, y).find((element) => !ignored.contains(element))
      : topmost;
    const done = { x: false, y: false };
    for (let at = under ?? null; at && !(done.x && done.y); at = at.parentElement) {
      const { left, right, top, bottom } = at.getBoundingClientRect();
      const across = done.x ? 0 : speedAt(x, left, right);
      const down = done.y ? 0 : speedAt(y, top, bottom);
      // Whether it scrolls at all takes longer to find out than where its edges are.
      if (across && scrolls(at, 'x')) done.x = scrollBy(at, 'x', across);
      if (down && scrolls(at, 'y')) done.y = scrollBy(at, 'y', down);
    }
    const page = document.scrollingElement;
    const down = done.y ? 0 : speedAt(y, 0, innerHeight);
    if (down && page) done.y = scrollBy(page, 'y', down);
    if (!done.x && !done.y) return;
    // What is held stays where it is, and meets other things.
    onScroll?.();
    ask();
  }

  const ask = () => {
    if (point) frame ||= requestAnimationFrame(step);
  };

  return {
    update(at: Point) {
      point = at;
      ask();
    },
    stop() {
      point = undefined;
      cancelAnimationFrame(frame);
      frame = 0;
    },
  };
}
