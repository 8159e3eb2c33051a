/** Maps what depends on the side that a sheet stands at onto one way: toward its edge and back. */
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';
import type { Point } from '#weftkit/core/foundation/platform/box.ts';
import { composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { isRTL } from '#weftkit/core/foundation/platform/platform.ts';
import { isVertical, type PhysicalSide } from '#weftkit/core/foundation/platform/sides.ts';

/** What scrolls under a pointer. Forward is toward the sheet's edge: down, for one at the bottom. */
export type ScrollContext = {
  readonly area: HTMLElement;
  readonly atStart: boolean;
  readonly atEnd: boolean;
};

const signOf = (side: PhysicalSide) => (side === 'bottom' || side === 'right' ? 1 : -1);

/** `y` grows toward the edge, `x` lies across. */
export const axisPoint = (side: PhysicalSide, { x, y }: Point): Point =>
  isVertical(side) ? { x, y: y * signOf(side) } : { x: y, y: x * signOf(side) };

/** Moves a sheet out of the window by `offset` pixels. */
export function translateValue(side: PhysicalSide, offset: number) {
  const value = `${roundTo(offset * signOf(side), 2)}px`;
  return isVertical(side) ? `0 ${value}` : `${value} 0`;
}

export const sizeAlong = (element: HTMLElement, side: PhysicalSide) =>
  isVertical(side) ? element.offsetHeight : element.offsetWidth;

/** The nearest element around a target, within the sheet, that scrolls along its way. */
export function scrollAreaAt(
  target: EventTarget | null,
  sheet: HTMLElement,
  side: PhysicalSide,
): HTMLElement | undefined {
  if (!(target instanceof Element) || !composedContains(sheet, target)) return undefined;
  const vertical = isVertical(side);
  for (let at: Element | null = target; at; at = at.parentElement) {
    const overflow = vertical ? at.scrollHeight - at.clientHeight : at.scrollWidth - at.clientWidth;
    if (at instanceof HTMLElement && overflow > 1 && scrolls(at, vertical)) return at;
    if (at === sheet) return undefined;
  }
  return undefined;
}

function scrolls(element: HTMLElement, vertical: boolean) {
  const { overflowX, overflowY } = getComputedStyle(element);
  return /auto|scroll/.test(vertical ? overflowY : overflowX);
}

export function scrollContext(
  target: EventTarget | null,
  sheet: HTMLElement,
  side: PhysicalSide,
): ScrollContext | undefined {
  const area = scrollAreaAt(target, sheet, side);
  if (!area) return undefined;
  const { position, max } = forwardScroll(area, side);
  return { area, atStart: position <= 0.5, atEnd: position >= max - 1 };
}

export function forwardScroll(area: HTMLElement, side: PhysicalSide) {
  if (isVertical(side)) {
    const max = area.scrollHeight - area.clientHeight;
    return { max, position: side === 'bottom' ? area.scrollTop : max - area.scrollTop };
  }
  const max = area.scrollWidth - area.clientWidth;
  const fromRight = isRTL(area) === (side === 'right');
  const distance = Math.abs(area.scrollLeft);
  return { max, position: fromRight ? max - distance : distance };
}

/** From right to left, what lies further left has the lower position as well. */
export function scrollForward(area: HTMLElement, side: PhysicalSide, delta: number) {
  const by = delta * signOf(side);
  if (isVertical(side)) area.scrollTop += by;
  else area.scrollLeft += by;
}
