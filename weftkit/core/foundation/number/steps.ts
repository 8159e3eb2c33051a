/**
 * Numbers on a grid of steps, which starts at the minimum, or at 0 where there is none.
 *
 * Without a step above 0 there is no grid, only the bounds.
 */
import { clamp, decimalsOf, roundTo } from '#weftkit/core/foundation/number/numbers.ts';

export type StepRange = {
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly smallStep?: number | undefined;
  readonly largeStep?: number | undefined;
};

export type StepMove = {
  readonly direction: 1 | -1;
  readonly size: 'step' | 'small' | 'large';
};

/** The last grid value within the maximum. */
export function maxOnGrid(range: StepRange): number {
  if (!(range.step > 0) || !Number.isFinite(range.max)) return range.max;
  return valueAt(Math.floor(placeOf(range.max, range)), range);
}

/** The nearest grid value within the bounds. */
export function snapToStep(value: number, range: StepRange): number {
  if (!(range.step > 0)) return clamp(value, range.min, range.max);
  return withinGrid(valueAt(Math.round(placeOf(value, range)), range), range);
}

/** That many steps on. From beside the grid, the first step only reaches it. */
export function stepValue(value: number, steps: number, range: StepRange): number {
  if (!(range.step > 0)) return clamp(value + steps, range.min, range.max);
  const place = placeOf(value, range);
  const start = steps > 0 ? Math.floor(place) : Math.ceil(place);
  return withinGrid(valueAt(start + steps, range), range);
}

export function stepOnGrid(value: number, move: StepMove, range: StepRange): number {
  const { direction, size } = move;
  const { min, max, step, smallStep, largeStep = step * 10 } = range;
  if (size === 'large') return snapToStep(clamp(value + direction * largeStep, min, max), range);
  if (size === 'small' && smallStep) {
    return stepValue(value, direction, { ...range, step: smallStep });
  }
  return stepValue(value, direction, range);
}

const baseOf = (range: StepRange) => (Number.isFinite(range.min) ? range.min : 0);

const withinGrid = (value: number, range: StepRange) => clamp(value, range.min, maxOnGrid(range));

/** How many steps a value lies from the start; the last digits are only the division's dust. */
function placeOf(value: number, range: StepRange) {
  const place = (value - baseOf(range)) / range.step;
  return Number.isInteger(place) ? place : Number(place.toPrecision(15));
}

function valueAt(place: number, range: StepRange) {
  const base = baseOf(range);
  const decimals = Math.max(decimalsOf(range.step), decimalsOf(base));
  return roundTo(base + place * range.step, decimals);
}
