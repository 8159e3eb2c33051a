/** The arithmetic of moving through a collection of items by keyboard. Nothing here touches one. */

export type Orientation = 'horizontal' | 'vertical';
export type Step = 1 | -1 | 'first' | 'last';

type RovingItem<Key> = {
  readonly key: Key;
  readonly disabled: boolean;
  readonly focusable: boolean;
  /** Takes the stop before others while nothing is remembered. */
  readonly preferred?: boolean;
};

type FieldCaret = {
  /** Null where the field doesn't tell its selection. */
  readonly start: number | null;
  readonly end: number | null;
  readonly length: number;
  readonly rtl: boolean;
  /** Several lines, or numbers that the arrows change. */
  readonly usesUpDown: boolean;
};

export function orientationOf<Fallback>(value: unknown, fallback: Fallback) {
  return value === 'horizontal' || value === 'vertical' ? value : fallback;
}

/** Which way an arrow goes among radio buttons, which all four of them move through. */
export function radioStep(key: string, rtl: boolean): 1 | -1 | undefined {
  if (key === 'ArrowDown' || key === forwardArrow(rtl)) return 1;
  if (key === 'ArrowUp' || key === forwardArrow(!rtl)) return -1;
}

export function stepFor(
  key: string,
  orientation: Orientation | 'both',
  rtl: boolean,
): Step | undefined {
  if (key === 'Home') return 'first';
  if (key === 'End') return 'last';
  const vertical = key === 'ArrowUp' || key === 'ArrowDown';
  if (orientation === 'both' || vertical === (orientation === 'vertical')) {
    return radioStep(key, rtl);
  }
}

export function moveIndex(
  index: number,
  step: Step | number,
  count: number,
  loop: boolean,
): number {
  if (step === 'first') return 0;
  if (step === 'last') return count - 1;
  const next = index + step;
  return loop ? ((next % count) + count) % count : Math.max(0, Math.min(next, count - 1));
}

/** The item that Tab reaches. One that had the stop keeps it, even disabled. */
export function rovingStop<Key>(
  items: readonly RovingItem<Key>[],
  remembered: Key | null = null,
): Key | null {
  const focusable = items.filter((item) => item.focusable);
  const enabled = focusable.filter((item) => !item.disabled);
  const stop =
    focusable.find((item) => item.key === remembered) ??
    enabled.find((item) => item.preferred) ??
    enabled[0] ??
    focusable[0];
  return stop ? stop.key : null;
}

/** Whether a focused text field needs a key for its own caret. */
export function fieldKeepsKey(key: string, field: FieldCaret): boolean {
  const { start, end, length, rtl, usesUpDown } = field;
  if (key === 'Home' || key === 'End') return true;
  if (key === 'ArrowUp' || key === 'ArrowDown') return usesUpDown;
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return false;
  if (start === null || end === null) return false;
  if (start !== end) return true;
  return key === forwardArrow(rtl) ? end < length : start > 0;
}

/** Sorted by place in `order`; values that aren't there come last, as they were. */
export function inOrder<Value>(values: readonly Value[], order: readonly Value[]): Value[] {
  const places = new Map(order.map((value, place) => [value, place]));
  const placeOf = (value: Value) => places.get(value) ?? order.length;
  return values.toSorted((a, b) => placeOf(a) - placeOf(b));
}

/** Where to scroll so that an item from `start` on shows, with some room before and after it. */
export function scrollToShow(
  scroll: number,
  viewport: number,
  start: number,
  size: number,
  before = 0,
  after = 0,
): number {
  if (start - before < scroll) return Math.max(0, start - before);
  const end = start + size + after;
  return end > scroll + viewport ? Math.max(0, end - viewport) : scroll;
}

const forwardArrow = (rtl: boolean) => (rtl ? 'ArrowLeft' : 'ArrowRight');
