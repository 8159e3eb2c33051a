/**
 * Where an element lies inside a container, whatever is scrolled or transformed just now: a dialog that
 * zooms in would otherwise be measured half its size.
 */
import type { Point } from '#weftkit/core/foundation/platform/box.ts';

/** In pixels from the edges of what the container can scroll to. */
export type LayoutBox = {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly width: number;
  readonly height: number;
};

export function layoutBox(element: HTMLElement, container: HTMLElement): LayoutBox {
  const origin = layoutOrigin(element);
  const edge = layoutOrigin(container);
  const { width, height } = layoutSize(element);
  const left = origin.x - edge.x - container.clientLeft;
  const top = origin.y - edge.y - container.clientTop;
  return {
    left,
    top,
    right: container.scrollWidth - (left + width),
    bottom: container.scrollHeight - (top + height),
    width,
    height,
  };
}

export function layoutSize(element: HTMLElement) {
  const style = getComputedStyle(element);
  const number = (property: string) => Number.parseFloat(style.getPropertyValue(property));
  const sizeOf = (dimension: string, sides: readonly string[], fallback: number) => {
    let size = number(dimension);
    if (style.boxSizing !== 'border-box') {
      for (const side of sides) size += number(`padding-${side}`) + number(`border-${side}-width`);
    }
    // Inline elements have no width of their own.
    return Number.isFinite(size) ? size : fallback;
  };
  return {
    width: sizeOf('width', ['left', 'right'], element.offsetWidth),
    height: sizeOf('height', ['top', 'bottom'], element.offsetHeight),
  };
}

/** How large an element is drawn, which may just be growing into the page. */
export const scaleOf = (element: HTMLElement) =>
  element.getBoundingClientRect().height / layoutSize(element).height || 1;

/** The element's corner, counted through everything that it is placed in. */
export function layoutOrigin(element: HTMLElement): Point {
  let x = 0;
  let y = 0;
  let node = element;
  while (node.offsetParent instanceof HTMLElement) {
    const offset = offsetIn(node, node.offsetParent);
    x += offset.x;
    y += offset.y;
    node = node.offsetParent;
  }
  return { x: x + node.offsetLeft, y: y + node.offsetTop };
}

/** An element's corner in its offset parent: to the pixel, or finer where that can be measured. */
export function offsetIn(node: HTMLElement, parent: HTMLElement): Point {
  const x = node.offsetLeft + parent.clientLeft;
  const y = node.offsetTop + parent.clientTop;
  if (parent === node.ownerDocument.body || movesRects(node, parent)) return { x, y };

  const rect = node.getBoundingClientRect();
  const around = parent.getBoundingClientRect();
  const size = layoutSize(parent);
  const measured = {
    x: ((rect.left - around.left) * size.width) / around.width + parent.scrollLeft,
    y: ((rect.top - around.top) * size.height) / around.height + parent.scrollTop,
  };
  const finer = (fine: number, whole: number) => (Math.abs(fine - whole) <= 1 ? fine : whole);
  return { x: finer(measured.x, x), y: finer(measured.y, y) };
}

/** Whether something between the two puts rectangles elsewhere than the layout does. */
export function movesRects(node: Element, parent: Element) {
  for (let at: Element | null = node; at && at !== parent; at = at.parentElement) {
    if (isTransformed(at)) return true;
    if (at !== node && (at.scrollLeft !== 0 || at.scrollTop !== 0)) return true;
  }
  return false;
}

export function isTransformed(element: Element) {
  const { transform, translate, scale, rotate } = getComputedStyle(element);
  return [transform, translate, scale, rotate].some((value) => value !== 'none');
}
