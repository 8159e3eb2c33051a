/**
 * Finds who takes the place of an element that is gone: the row after a deleted one, or a button beside
 * one that was disabled.
 */
import { isTabbable, tabbables } from '#weftkit/core/foundation/focus/tab-order.ts';
import { isAfter } from '#weftkit/core/foundation/kernel/order.ts';
import { isPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';
import { inPersistentLayer } from '#weftkit/core/foundation/popups/layers/layers.ts';

const NEXT = 'nextElementSibling';
const PREVIOUS = 'previousElementSibling';

/** An element as it stood among its siblings. */
type Step = {
  readonly node: Element;
  readonly next: Element | null;
  readonly previous: Element | null;
};

/** The way from an element up to the body, with what stood beside it. */
export type Path = readonly Step[];

export function pathOf(element: Element | undefined): Path {
  const path: Step[] = [];
  let node: Element | null = element ?? null;
  while (node && node !== node.ownerDocument.body) {
    path.push({ node, next: beside(node, NEXT), previous: beside(node, PREVIOUS) });
    node = node.parentElement;
  }
  return path;
}

/**
 * The nearest element that Tab reaches, outside `popup`. With `strict`, only where the gap has closed:
 * something may still be about to take the place.
 */
export function neighbourOf(path: Path, popup?: Element, strict = false): HTMLElement | undefined {
  const start = path[0]?.node;
  if (!start) return undefined;
  const places = [...path.map(({ node }) => node), start.ownerDocument.body];
  // Notices stand beside everything, and soon go by themselves.
  const stopsIn = (place: Element) =>
    tabbables(place).filter((stop) => !popup?.contains(stop) && !inPersistentLayer(stop));

  if (start.isConnected && !popup?.contains(start)) {
    for (const place of places.slice(1)) {
      const stops = stopsIn(place);
      const found =
        stops.find((stop) => isAfter(start, stop) && !start.contains(stop)) ??
        stops.findLast((stop) => isAfter(stop, start) && !stop.contains(start));
      if (found) return found;
      if (isTabbable(place)) return place;
    }
    return undefined;
  }

  const gap = path.findIndex(({ node }, at) => !node.isConnected && places[at + 1]?.isConnected);
  const lost = path[gap];
  const parent = places[gap + 1];
  if (!lost || !parent) return undefined;
  const next = lost.next?.parentElement === parent ? lost.next : undefined;
  const previous = lost.previous?.parentElement === parent ? lost.previous : undefined;
  if (strict && !isClosed(lost, parent)) return undefined;

  const follows = (stop: Element) => {
    if (previous && !next) return isAfter(previous, stop) && !previous.contains(stop);
    const from = next ?? parent;
    return from.contains(stop) || isAfter(from, stop);
  };
  for (const place of places.slice(gap + 1)) {
    const stops = stopsIn(place);
    const found =
      stops.find(follows) ??
      stops.findLast((stop) => previous?.contains(stop) || (previous && isAfter(stop, previous))) ??
      stops[0];
    if (found) return found;
    if (isTabbable(place)) return place;
  }
  return undefined;
}

/** Whether what stood on both sides now stands together. */
function isClosed({ next, previous }: Step, parent: Element) {
  if (next) return next.parentElement === parent && beside(next, PREVIOUS) === previous;
  const last = parent.lastElementChild;
  return (last && isPopupElement(last) ? beside(last, PREVIOUS) : last) === previous;
}

/** A popup is no neighbour: it goes together with what opened it. */
function beside(element: Element, side: typeof NEXT | typeof PREVIOUS) {
  let at = element[side];
  while (at && isPopupElement(at)) at = at[side];
  return at;
}
