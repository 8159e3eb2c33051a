/** Dragging a toast off the screen. */
import type { DragSession } from '#weftkit/core/foundation/drag-and-drop/drag-session.ts';
import type { Align } from '#weftkit/core/foundation/platform/sides.ts';

type SwipeDirection = keyof typeof DIRECTIONS;

type Axis = 'x' | 'y';
type Offset = { readonly x: number; readonly y: number };

const DIRECTIONS = {
  up: { axis: 'y', sign: -1 },
  down: { axis: 'y', sign: 1 },
  left: { axis: 'x', sign: -1 },
  right: { axis: 'x', sign: 1 },
} as const;

const SLOP_PX = 8;
const FAR_PX = 40;
const FLICK_PX_PER_MS = 0.3;
const RESISTANCE_PX = 4;

/** Towards the edges that the toasts lie at. */
export function swipeDirections(side: 'top' | 'bottom', align: Align, rtl: boolean) {
  const directions: SwipeDirection[] = [side === 'top' ? 'up' : 'down'];
  if (align !== 'center') directions.push((align === 'end') === rtl ? 'left' : 'right');
  return directions;
}

/** The axis that a movement is about; nothing while it may still be none. */
export function swipeAxis({ x, y }: Offset): Axis | undefined {
  if (Math.hypot(x, y) < SLOP_PX) return undefined;
  return Math.abs(x) > Math.abs(y) ? 'x' : 'y';
}

/** Where the toast is, which follows the pointer only in the directions that it can leave in. */
export function swipeOffset(
  movement: Offset,
  axis: Axis,
  directions: readonly SwipeDirection[],
): Offset {
  const moved = movement[axis];
  const leaves = directions.some((direction) => along(direction, axis, movement) > 0);
  const resisted = Math.sign(moved) * RESISTANCE_PX * Math.log1p(Math.abs(moved) / RESISTANCE_PX);
  return { x: 0, y: 0, [axis]: leaves ? moved : resisted };
}

/** The direction that it was swiped off in, if it was. The speed is in pixels per millisecond. */
export function swipeOutcome(
  movement: Offset,
  speed: Offset,
  axis: Axis,
  directions: readonly SwipeDirection[],
) {
  return directions.find((direction) => {
    const distance = along(direction, axis, movement);
    const flicked = distance > SLOP_PX && along(direction, axis, speed) >= FLICK_PX_PER_MS;
    return distance >= FAR_PX || flicked;
  });
}

/** Follows a press on an element that turns out to be a swipe. */
export function trackSwipe(
  drags: DragSession,
  element: HTMLElement,
  press: PointerEvent,
  directions: readonly SwipeDirection[],
  callbacks: {
    onStart(axis: Axis): void;
    onMove(offset: Offset): void;
    /** Without a direction, it stays. */
    onEnd(direction: SwipeDirection | undefined, event: PointerEvent): void;
  },
) {
  let axis: Axis | undefined;
  let last = press;
  let speed: Offset = { x: 0, y: 0 };

  const follow = (event: PointerEvent, along: Axis) => {
    const time = Math.max(1, event.timeStamp - last.timeStamp);
    const { x, y } = between(last, event);
    speed = { x: x / time, y: y / time };
    last = event;
    callbacks.onMove(swipeOffset(between(press, event), along, directions));
  };
  drags.startOnMove(element, press, {
    pick(event) {
      axis = swipeAxis(between(press, event));
      if (!axis) return undefined;
      if (!directions.some((direction) => DIRECTIONS[direction].axis === axis)) return false;
      callbacks.onStart(axis);
      follow(event, axis);
      return true;
    },
    onMove({ event }) {
      if (axis) follow(event, axis);
    },
    onEnd(event, canceled) {
      const moved = between(press, event);
      const swiped = axis && !canceled && swipeOutcome(moved, speed, axis, directions);
      callbacks.onEnd(swiped || undefined, event);
    },
  });
}

const between = (from: MouseEvent, to: MouseEvent): Offset => ({
  x: to.clientX - from.clientX,
  y: to.clientY - from.clientY,
});

/** How much of a movement along the axis goes in a direction. */
function along(direction: SwipeDirection, axis: Axis, movement: Offset) {
  const own = DIRECTIONS[direction];
  return own.axis === axis ? movement[axis] * own.sign : 0;
}
