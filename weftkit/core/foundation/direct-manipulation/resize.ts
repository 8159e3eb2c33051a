/** How a box changes when one of its handles, or the whole of it, is dragged. */
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';
import type { Box, Size } from '#weftkit/core/foundation/platform/box.ts';

export type ResizeHandle = 'n' | 's' | 'e' | 'w' | 'ne' | 'nw' | 'se' | 'sw' | 'move';

type BoxLimits = {
  readonly bounds?: {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  };
  readonly min?: Size;
  readonly max?: Size;
  /** Width over height. */
  readonly aspect?: number | undefined;
};

export const resizeCursors: Readonly<Record<ResizeHandle, string>> = {
  n: 'ns-resize',
  s: 'ns-resize',
  e: 'ew-resize',
  w: 'ew-resize',
  ne: 'nesw-resize',
  sw: 'nesw-resize',
  nw: 'nwse-resize',
  se: 'nwse-resize',
  move: 'move',
};

/** One direction of a box: where it lies, and how its handle moves it. */
type Axis = {
  readonly start: number;
  readonly size: number;
  /** -1 where the handle is at the start, 1 at the end, 0 where it isn't on this axis. */
  readonly side: number;
  readonly by: number;
  readonly low: number;
  readonly high: number;
  readonly max: number;
};

const ANYWHERE = {
  left: Number.NEGATIVE_INFINITY,
  top: Number.NEGATIVE_INFINITY,
  right: Number.POSITIVE_INFINITY,
  bottom: Number.POSITIVE_INFINITY,
};
const ANY_SIZE = { width: Number.POSITIVE_INFINITY, height: Number.POSITIVE_INFINITY };

export function resizeBox(
  box: Box,
  handle: ResizeHandle,
  dx: number,
  dy: number,
  { bounds = ANYWHERE, min = { width: 1, height: 1 }, max = ANY_SIZE, aspect }: BoxLimits = {},
): Box {
  const { x, y, width, height } = box;
  const { left, right, top, bottom } = bounds;
  if (handle === 'move') {
    return {
      ...box,
      x: clamp(x + dx, left, right - width),
      y: clamp(y + dy, top, bottom - height),
    };
  }
  const across: Axis = {
    start: x,
    size: width,
    side: sideOf(handle, 'w', 'e'),
    by: dx,
    low: left,
    high: right,
    max: max.width,
  };
  const down: Axis = {
    start: y,
    size: height,
    side: sideOf(handle, 'n', 's'),
    by: dy,
    low: top,
    high: bottom,
    max: max.height,
  };
  const size = aspect
    ? sizeOfRatio(across, down, min, aspect)
    : { width: sizeAlone(across, min.width), height: sizeAlone(down, min.height) };
  return { x: startOf(across, size.width), y: startOf(down, size.height), ...size };
}

const sideOf = (handle: string, start: string, end: string) =>
  Number(handle.includes(end)) - Number(handle.includes(start));

const wanted = ({ size, side, by }: Axis) => size + side * by;

/** From the edge that stays to the bound, or around the middle where no edge is dragged. */
function roomOf({ start, size, side, low, high, max }: Axis, centered: boolean) {
  const middle = start + size / 2;
  if (centered && !side) return Math.min(2 * Math.min(middle - low, high - middle), max);
  return Math.min(side < 0 ? start + size - low : high - start, max);
}

const sizeAlone = (axis: Axis, min: number) =>
  clamp(wanted(axis), min, Math.max(min, roomOf(axis, false)));

function sizeOfRatio(across: Axis, down: Axis, min: Size, aspect: number): Size {
  const change = (axis: Axis) => Math.abs(wanted(axis) / axis.size - 1);
  const widthLeads = down.side === 0 || (across.side !== 0 && change(across) >= change(down));
  const width = widthLeads ? wanted(across) : wanted(down) * aspect;
  const least = Math.max(min.width, min.height * aspect);
  const most = Math.min(roomOf(across, true), roomOf(down, true) * aspect);
  // The bounds count for more: what lies beyond them isn't there.
  const fitting = Math.min(Math.max(width, least), most);
  return { width: fitting, height: fitting / aspect };
}

function startOf({ start, size, side }: Axis, next: number) {
  if (side < 0) return start + size - next;
  return side > 0 ? start : start + (size - next) / 2;
}
