/**
 * Lets the pointer cross other items on its way from a submenu's trigger to the submenu.
 *
 * The way is a triangle from where the pointer left to the submenu's near edge. It's safe while the
 * pointer gets nearer, until it rests.
 */
import type { Point } from '#weftkit/core/foundation/platform/box.ts';

// People aim at a submenu, but not always within it.
const REACH_PX = 8;
// A hand that trembles still gets nearer.
const TREMBLE_PX = 1;

export type SafeArea = ReturnType<typeof createSafeArea>;

export function createSafeArea({ restTimeout = 300 } = {}) {
  let way: { apex: Point; target: Element; along: 'x' | 'y'; last: Point | undefined } | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const stop = () => {
    way = undefined;
    clearTimeout(timer);
  };
  return {
    /** The submenu lies to the side ("x"), or above or below ("y"). */
    start(apex: Point, target: Element, along: 'x' | 'y' = 'x') {
      clearTimeout(timer);
      way = { apex, target, along, last: apex };
    },
    stop,
    active: () => way !== undefined,

    /** Whether the pointer is still on its way. `onRest` runs when it stays where it is. */
    contains(point: Point, onRest: () => void) {
      if (!way) return false;
      const { apex, target, along, last } = way;
      const { left, right, top, bottom } = target.getBoundingClientRect();
      const [near, from, to] =
        along === 'x'
          ? [left >= apex.x ? left : right, top, bottom]
          : [top >= apex.y ? top : bottom, left, right];
      const corner = (across: number) =>
        along === 'x' ? { x: near, y: across } : { x: across, y: near };
      const gap = (at: Point) => Math.abs(at[along] - near);
      const progresses = !last || gap(point) <= gap(last) + TREMBLE_PX;

      way.last = point;
      clearTimeout(timer);
      if (!progresses || !inTriangle(point, apex, corner(from - REACH_PX), corner(to + REACH_PX))) {
        return false;
      }
      timer = setTimeout(() => {
        way = undefined;
        onRest();
      }, restTimeout);
      return true;
    },
  };
}

/** Its edges belong to a triangle. */
function inTriangle(point: Point, a: Point, b: Point, c: Point) {
  const sides = [side(point, a, b), side(point, b, c), side(point, c, a)];
  return !(sides.some((at) => at < 0) && sides.some((at) => at > 0));
}

const side = (a: Point, b: Point, c: Point) =>
  (a.x - c.x) * (b.y - c.y) - (b.x - c.x) * (a.y - c.y);
