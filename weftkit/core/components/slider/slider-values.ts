/**
 * Where the thumbs of a slider may stand: within the range, on its grid, in order, and apart.
 *
 * `values` are the thumbs' values in ascending order; a thumb is known by its index among them.
 */
import type { Orientation } from '#weftkit/core/foundation/focus/collection.ts';
import { type KeyPress, stepFromKey } from '#weftkit/core/foundation/number/keys.ts';
import { clamp, decimalsOf, roundTo } from '#weftkit/core/foundation/number/numbers.ts';
import {
  maxOnGrid,
  type StepRange,
  snapToStep,
  stepOnGrid,
} from '#weftkit/core/foundation/number/steps.ts';

export type SliderRange = StepRange & { readonly minStepsBetweenThumbs: number };

/** The values that a thumb may take between its neighbours. */
type ThumbBounds = { readonly lower: number; readonly upper: number };

/** The value that a key asks for; nothing for a key that asks none. */
export function keyTarget(
  press: Pick<KeyPress, 'key' | 'shiftKey'>,
  thumb: {
    readonly value: number;
    readonly bounds: ThumbBounds;
    readonly range: SliderRange;
    readonly orientation: Orientation;
    readonly rtl: boolean;
  },
): number | undefined {
  const { value, bounds, range, orientation, rtl } = thumb;
  const { key, shiftKey } = press;
  const move = stepFromKey({ key, shiftKey }, { orientation, dir: rtl ? 'rtl' : 'ltr' });
  if (!move) return undefined;
  if ('bound' in move) return move.bound === 'min' ? bounds.lower : bounds.upper;
  return stepOnGrid(value, move, range);
}

export const thumbBounds = (values: readonly number[], index: number, range: SliderRange) =>
  boundsBetween(values[index - 1], values[index + 1], range);

export function boundsBetween(
  before: number | undefined,
  after: number | undefined,
  range: SliderRange,
): ThumbBounds {
  const { min, step, minStepsBetweenThumbs } = range;
  const top = maxOnGrid(range);
  const apart = (from: number, direction: 1 | -1) =>
    roundTo(
      from + direction * minStepsBetweenThumbs * step,
      Math.max(decimalsOf(from), decimalsOf(step)),
    );
  const lower = clamp(before === undefined ? min : apart(before, 1), min, top);
  const upper = clamp(after === undefined ? top : apart(after, -1), lower, top);
  return { lower, upper };
}

/** The values with one thumb moved as far as it may; the same list where it doesn't move. */
export function moveThumb(
  values: readonly number[],
  index: number,
  target: number,
  range: SliderRange,
): readonly number[] {
  const { lower, upper } = thumbBounds(values, index, range);
  const value = clamp(snapToStep(target, range), lower, upper);
  return value === values[index] ? values : values.with(index, value);
}

export const normalizeValues = (values: readonly number[], { min, max }: StepRange) =>
  values.map((value) => clamp(value, min, max)).sort((a, b) => a - b);

/** Which thumb a press takes. Exactly on several thumbs, only the first move can tell. */
export function thumbForPress(values: readonly number[], pressed: number) {
  const distances = values.map((value) => Math.abs(value - pressed));
  const nearest = distances.indexOf(Math.min(...distances));
  const stack = stackAt(values, nearest);
  const direction = pressed - (values[nearest] ?? pressed);
  const decided = stack.length === 1 || direction !== 0;
  return { index: decided ? thumbForDirection(stack, direction) : undefined, stack };
}

/** All thumbs at the same place as this one. */
export const stackAt = (values: readonly number[], index: number) =>
  [...values.keys()].filter((other) => values[other] === values[index]);

export const thumbForDirection = (stack: readonly number[], direction: number) =>
  direction < 0 ? stack[0] : stack.at(-1);

export function percentOf(value: number, { min, max }: StepRange) {
  return max > min ? roundTo(((clamp(value, min, max) - min) / (max - min)) * 100, 4) : 0;
}

/** How far along a box a point lies, from 0 to 1. */
export function fractionAlong(
  { x, y }: { readonly x: number; readonly y: number },
  box: Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>,
  { rtl = false, vertical = false } = {},
) {
  const along = (x - box.left) / box.width;
  const fraction = vertical ? (box.top + box.height - y) / box.height : rtl ? 1 - along : along;
  return Number.isFinite(fraction) ? clamp(fraction, 0, 1) : 0;
}

/** Beside the grid as often as on it: moving a thumb snaps. */
export const valueAt = (fraction: number, { min, max }: StepRange) =>
  min + clamp(fraction, 0, 1) * (max - min);
