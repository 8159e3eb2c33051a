/** Points and boxes on the screen, in the browser's own pixels. */
export type Point = { readonly x: number; readonly y: number };
export type Size = { readonly width: number; readonly height: number };
export type Box = Point & Size;

type Sides = {
  readonly left: number;
  readonly right: number;
  readonly top: number;
  readonly bottom: number;
};

export const pointOf = ({ clientX: x, clientY: y }: MouseEvent): Point => ({ x, y });

/** How far a point lies from a box; 0 inside it and on its edges. */
export function distanceTo({ left, right, top, bottom }: Sides, { x, y }: Point) {
  return Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom));
}

export const isWithin = (point: Point, box: Sides) => distanceTo(box, point) === 0;
