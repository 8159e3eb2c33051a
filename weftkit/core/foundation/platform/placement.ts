/** Where a popup stands at its anchor, worked out from their sizes alone. */
import { clamp } from '#weftkit/core/foundation/number/numbers.ts';
import type { Box, Size } from '#weftkit/core/foundation/platform/box.ts';
import {
  type Align,
  isVertical,
  opposite,
  type PhysicalSide,
  physicalAlign,
  physicalSide,
  type Side,
} from '#weftkit/core/foundation/platform/sides.ts';

/** How near a popup comes to the edge of the window, unless it says otherwise. */
export const COLLISION_PADDING = 8;

export type PlacementSettings = {
  readonly side: Side;
  readonly align: Align;
  readonly sideOffset: number;
  readonly alignOffset: number;
  readonly collisionPadding: number;
  readonly rtl?: boolean;
  /** It stood inside its anchor before, and stays there. */
  readonly inside?: boolean;
};

export type PlacementResult = {
  readonly x: number;
  readonly y: number;
  readonly side: PhysicalSide;
  readonly align: Align;
  /** The room that a popup may fill on this side. */
  readonly available: Size;
  /** Whether it covers its anchor, which leaves no room beside it. */
  readonly inside: boolean;
};

/** A stretch along one axis. */
type Span = { readonly start: number; readonly end: number };

export function computePlacement(
  anchor: Box,
  popup: Size,
  viewport: Box,
  settings: PlacementSettings,
): PlacementResult {
  const { sideOffset, alignOffset, collisionPadding, rtl } = settings;
  const wanted = physicalSide(settings.side, rtl);
  const vertical = isVertical(wanted);
  const along = { anchor: spanOf(anchor, vertical), length: lengthOf(popup, vertical) };
  const across = { anchor: spanOf(anchor, !vertical), length: lengthOf(popup, !vertical) };
  const room = inset(spanOf(viewport, vertical), collisionPadding);
  const roomAcross = inset(spanOf(viewport, !vertical), collisionPadding);

  const startOn = (side: PhysicalSide) =>
    isAfter(side) ? along.anchor.end + sideOffset : along.anchor.start - sideOffset - along.length;
  const overflowOn = (side: PhysicalSide) =>
    isAfter(side) ? startOn(side) + along.length - room.end : room.start - startOn(side);
  const other = opposite[wanted];
  const side = overflowOn(wanted) > 0 && overflowOn(other) < overflowOn(wanted) ? other : wanted;

  let start = startOn(side);
  let available = isAfter(side) ? room.end - start : along.anchor.start - sideOffset - room.start;
  const anchorLength = along.anchor.end - along.anchor.start;
  const inside =
    overflowOn(side) > 0 &&
    along.length > 0 &&
    (anchorLength >= along.length || settings.inside === true);
  if (inside) {
    start = clamp(start, room.start, room.end - along.length);
    start = clamp(start, along.anchor.start, along.anchor.end - along.length);
    available = room.end - room.start;
  }

  const align = physicalAlign(wanted, settings.align, rtl);
  const aligned = alignedStart(align, across.anchor, across.length, alignOffset);
  const kept = clamp(aligned, roomAcross.start, roomAcross.end - across.length);
  // In the window, but never so far away that it no longer touches its anchor.
  const startAcross =
    kept === aligned
      ? aligned
      : clamp(kept, across.anchor.start - across.length, across.anchor.end);

  const availableAcross = roomAcross.end - roomAcross.start;
  return {
    x: vertical ? startAcross : start,
    y: vertical ? start : startAcross,
    side,
    align: settings.align,
    available: {
      width: Math.max(0, vertical ? availableAcross : available),
      height: Math.max(0, vertical ? available : availableAcross),
    },
    inside,
  };
}

/** The point that a popup seems to grow from, in its own coordinates. */
export function transformOrigin(
  anchor: Box,
  popup: Size,
  { x, y, side, align }: PlacementResult,
  rtl = false,
) {
  const vertical = isVertical(side);
  const { start, end } = spanOf(anchor, !vertical);
  const point = { start, center: (start + end) / 2, end }[physicalAlign(side, align, rtl)];
  const across = Math.round(point - (vertical ? x : y));
  const along = isAfter(side) ? 0 : Math.round(lengthOf(popup, vertical));
  return vertical ? { x: across, y: along } : { x: along, y: across };
}

/** The middle of the anchor, as a place along the popup's edge. */
export function aimOf(anchor: Box, { x, y, side }: PlacementResult) {
  return isVertical(side) ? anchor.x + anchor.width / 2 - x : anchor.y + anchor.height / 2 - y;
}

/** The nearest place to the aim that keeps away from the corners. */
export const arrowOffset = (aim: number, edge: number, padding: number) =>
  Math.round(clamp(aim, padding, edge - padding));

/** Where an arrow of this length begins, and whether it misses its aim. */
export function computeArrow(aim: number, edge: number, arrow: number, padding: number) {
  const wanted = aim - arrow / 2;
  const start = Math.round(clamp(wanted, padding, edge - arrow - padding));
  return { start, clamped: Math.abs(start - wanted) > 0.5 };
}

export const lengthOf = ({ width, height }: Size, vertical: boolean) => (vertical ? height : width);

function alignedStart(align: Align, anchor: Span, length: number, offset: number) {
  if (align === 'start') return anchor.start + offset;
  if (align === 'end') return anchor.end - length - offset;
  return (anchor.start + anchor.end - length) / 2 + offset;
}

const isAfter = (side: PhysicalSide) => side === 'bottom' || side === 'right';

const spanOf = ({ x, y, width, height }: Box, vertical: boolean): Span =>
  vertical ? { start: y, end: y + height } : { start: x, end: x + width };

const inset = ({ start, end }: Span, padding: number): Span => ({
  start: start + padding,
  end: end - padding,
});
