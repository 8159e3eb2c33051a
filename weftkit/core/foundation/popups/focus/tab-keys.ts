/** Where Tab goes from a popup, when the browser's own order isn't what people expect. */
import {
  composedTabbables,
  isRadio,
  nextTabbable,
  positiveTabStops,
  radiosOf,
  tabbables,
} from '#weftkit/core/foundation/focus/tab-order.ts';
import { isAfter } from '#weftkit/core/foundation/kernel/order.ts';
import { activeElement, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import type { Layer } from '#weftkit/core/foundation/popups/layers/layer.ts';

/** Tab goes round inside the popup. */
export function trapTab(event: KeyboardEvent, popup: HTMLElement) {
  const stops = composedTabbables(popup);
  const focused = activeElement(popup.ownerDocument);
  const target = sortedStep(event, popup) ?? wrap(event, popup, stops, focused);
  if (target) focusInstead(event, target);
}

/** Tab leaves the popup as if it stood right after its trigger. */
export function flowTab(event: KeyboardEvent, layer: Layer, trigger?: HTMLElement) {
  const { el: popup } = layer;
  const stops = composedTabbables(popup);
  const focused = activeElement(popup.ownerDocument);
  if (!trigger || !isAtEdge(event, popup, stops, focused)) return;
  const target = event.shiftKey ? trigger : nextAfter(trigger, layer);
  if (target) focusInstead(event, target);
}

/** What follows a trigger: within the popup around it, if Tab goes round in there. */
function nextAfter(trigger: HTMLElement, layer: Layer) {
  const { el: popup, parent } = layer;
  const next = nextTabbable(trigger, popup);
  const around = trapAround(parent);
  if (!around || (next && composedContains(around, next))) return next;
  return composedTabbables(around).find((stop) => !popup.contains(stop));
}

/**
 * Hands Tab on to the popup around that keeps the focus, since each hears only its own keys. While the
 * focus stays in a popup that is rendered elsewhere, that has nothing to say.
 */
export function passTab(event: KeyboardEvent, { el, parent }: Layer, left: boolean) {
  const around = trapAround(parent);
  if (around && (left || composedContains(around, el))) trapTab(event, around);
}

/** The nearest popup that Tab goes round in. */
const trapAround = (layer: Layer | undefined): HTMLElement | undefined =>
  layer?.trapsTab ? layer.el : layer && trapAround(layer.parent);

/** Tab on the trigger enters the popup, wherever it stands in the page. */
export function enterTab(event: KeyboardEvent, popup: HTMLElement) {
  focusInstead(event, composedTabbables(popup)[0] ?? popup);
}

function focusInstead(event: KeyboardEvent, target: HTMLElement) {
  event.preventDefault();
  target.focus();
}

function isAtEdge(
  { shiftKey }: KeyboardEvent,
  popup: HTMLElement,
  stops: readonly HTMLElement[],
  focused: Element | null,
) {
  const edge = shiftKey ? stops[0] : stops.at(-1);
  if (!edge || !focused || focused === edge) return true;
  if (focused === popup) return shiftKey;
  // What was pressed may have the focus without being a stop itself.
  if (indexOf(stops, focused) >= 0) return false;
  return shiftKey ? isAfter(focused, edge) : isAfter(edge, focused);
}

function wrap(
  event: KeyboardEvent,
  popup: HTMLElement,
  stops: readonly HTMLElement[],
  focused: Element | null,
) {
  if (isAtEdge(event, popup, stops, focused)) return stops.at(event.shiftKey ? -1 : 0) ?? popup;
  // Browsers skip a whole group of radio buttons when its checked one can't be reached.
  const at = indexOf(stops, focused);
  const next = stops[at + (event.shiftKey ? -1 : 1)];
  if (!next || !isRadio(next) || next.checked) return undefined;
  const group = radiosOf(next);
  const skipped = group.some(({ checked }) => checked) && !group.some((radio) => radio === focused);
  return skipped ? next : undefined;
}

/**
 * The next stop where tab indexes tell the order: browsers count them for the whole page, so they'd
 * leave the popup after the last one.
 */
function sortedStep({ shiftKey }: KeyboardEvent, popup: HTMLElement) {
  const stops = tabbables(popup);
  const sorted = positiveTabStops(stops, popup);
  if (!sorted.length) return undefined;
  const order = [...sorted, ...stops.filter((stop) => !sorted.includes(stop))];
  const focused = activeElement(popup.ownerDocument);
  if (focused === popup) return order.at(shiftKey ? -1 : 0);
  const at = indexOf(order, focused);
  const next = order.at((at + (shiftKey ? -1 : 1)) % order.length);
  if (at < 0 || !next || next.shadowRoot) return undefined;
  return (order[at]?.tabIndex ?? 0) > 0 || next.tabIndex > 0 ? next : undefined;
}

const indexOf = (stops: readonly (Element | null)[], focused: Element | null) =>
  stops.indexOf(focused);
