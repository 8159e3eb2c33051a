/** The way from a trigger to its popup: on it, the pointer hasn't left either of them. */
import type { Point } from '#weftkit/core/foundation/platform/box.ts';

type Edges = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

// Pointers cut corners.
const PADDING_PX = 4;

/** Tells whether a point lies on some straight way from the one box to the other. */
export function bridgeBetween(trigger: Edges, popup: Edges, padding = PADDING_PX) {
  const hull = convexHull([...cornersOf(trigger, padding), ...cornersOf(popup, padding)]);
  return (point: Point) =>
    hull.every((corner, at) => cross(corner, hull[(at + 1) % hull.length] ?? corner, point) >= 0);
}

/** The outer corners, in one round. */
function convexHull(points: readonly Point[]): Point[] {
  const sorted = [...points].sort((a, b) => a.x - b.x || a.y - b.y);
  return [...chain(sorted), ...chain(sorted.toReversed())];
}

/** Positive where the way from `a` over `b` to `c` turns as the hull does. */
const cross = (a: Point, b: Point, c: Point) =>
  (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

/** One side of the hull, without its end, where the other side begins. */
function chain(points: readonly Point[]) {
  const side: Point[] = [];
  for (const point of points) {
    while (turnsBack(side, point)) side.pop();
    side.push(point);
  }
  return side.slice(0, -1);
}

function turnsBack(side: readonly Point[], point: Point) {
  const [before, last] = side.slice(-2);
  return before !== undefined && last !== undefined && cross(before, last, point) <= 0;
}

const cornersOf = ({ left, top, right, bottom }: Edges, padding: number): Point[] =>
  [left - padding, right + padding].flatMap((x) =>
    [top - padding, bottom + padding].map((y) => ({ x, y })),
  );
