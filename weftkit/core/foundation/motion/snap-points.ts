/** Turns the heights that a sheet may rest at, as its owner names them, into pixels. */
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';

/**
 * A share of the room up to 1, pixels above 1, a length such as "20rem" or "50%", or "content" for the
 * sheet's own size.
 */
export type SnapPointValue = number | string;

export type ResolvedSnapPoint = {
  readonly id: string;
  readonly value: SnapPointValue;
  /** How far the sheet shows there, in pixels. */
  readonly extent: number;
  /** The ids of all that came to lie here. */
  readonly ids: readonly string[];
};

type Room = {
  readonly container: number;
  readonly content: number;
  readonly rootFontSize: number;
};

// Closer together, they are one place.
const SAME_PX = 1;

/** Not a number for a text that is no length. */
export function snapPointExtent(
  value: SnapPointValue,
  { container, content, rootFontSize }: Room,
): number {
  if (typeof value === 'number') return value > 1 ? value : value * container;
  if (value === 'content') return content;
  const length = Number.parseFloat(value);
  if (value.endsWith('rem')) return length * rootFontSize;
  if (value.endsWith('px')) return length;
  return value.endsWith('%') ? (length / 100) * container : Number.NaN;
}

/** In rising order. A sheet never rests beyond its own size, so some may come to lie on each other. */
export function resolveSnapPoints(
  values: readonly SnapPointValue[],
  room: Room,
): ResolvedSnapPoint[] {
  const points = values
    .map((value, place) => ({
      value,
      place,
      extent: Math.min(snapPointExtent(value, room), room.content),
    }))
    .filter(({ extent }) => extent > 0)
    .sort((a, b) => a.extent - b.extent);

  const kept: ((typeof points)[number] & { ids: string[] })[] = [];
  for (const point of points) {
    const last = kept.at(-1);
    const id = String(point.value);
    if (last && point.extent - last.extent < SAME_PX) {
      last.ids.push(id);
      last.extent = Math.max(last.extent, point.extent);
      // Of several names, the one that was given last counts.
      if (point.place > last.place) Object.assign(last, { value: point.value, place: point.place });
    } else {
      kept.push({ ...point, extent: roundTo(point.extent, 2), ids: [id] });
    }
  }
  return kept.map(({ value, extent, ids }) => ({ id: String(value), value, extent, ids }));
}

/** The place of a value by any of the names that lie there; -1 where there is none. */
export const findSnapIndex = (
  resolved: readonly ResolvedSnapPoint[],
  value: SnapPointValue | null | undefined,
) => resolved.findIndex(({ ids }) => ids.includes(String(value)));

export function isAtOrBelow(
  resolved: readonly ResolvedSnapPoint[],
  value: SnapPointValue | null | undefined,
  limit: SnapPointValue | null | undefined,
) {
  const index = findSnapIndex(resolved, value);
  return index >= 0 && index <= findSnapIndex(resolved, limit);
}
