/** Lets Tab reach an element, such as one that scrolls, only while nothing inside it can be reached. */
import {
  FOCUSABLE,
  holdsFocusable,
  isStopWithin,
} from '#weftkit/core/foundation/focus/tab-order.ts';

/** Elements whose `tabindex` is the kit's, and not the page's. */
const ownStops = new WeakSet<Element>();

const WATCHED = ['tabindex', 'disabled', 'href', 'contenteditable', 'inert'];

/**
 * `wanted` says whether the element should be a stop at all. With `skipWhenHolding`, Tab passes over
 * it, but a press still focuses it.
 */
export function bindTabStop(
  element: HTMLElement,
  wanted: () => boolean,
  { skipWhenHolding = false } = {},
) {
  let holds = holdsFocusable(element);

  const check = () => {
    const written = element.getAttribute('tabindex');
    if (written !== null && !ownStops.has(element)) return;
    const without = skipWhenHolding ? '-1' : null;
    const next = wanted() && !holds ? '0' : without;
    if (next === written) return;
    if (next === null) {
      ownStops.delete(element);
      element.removeAttribute('tabindex');
    } else {
      ownStops.add(element);
      element.setAttribute('tabindex', next);
    }
  };

  const observer = new MutationObserver((changes) => {
    const inside = changes.filter(({ type, target }) => type === 'childList' || target !== element);
    if (!inside.length) return;
    const lookAgain = inside.some(
      ({ type, removedNodes }) => type === 'attributes' || (holds && removedNodes.length > 0),
    );
    // A long list that grows is not searched anew for each row.
    holds = lookAgain
      ? holdsFocusable(element)
      : holds || inside.some(({ addedNodes }) => [...addedNodes].some(bringsFocusable));
    check();
  });
  const bringsFocusable = (node: Node) =>
    node instanceof Element &&
    ((node.matches(FOCUSABLE) && isStopWithin(node, element)) || holdsFocusable(node, element));

  observer.observe(element, { subtree: true, childList: true, attributeFilter: WATCHED });
  check();
  return { check, stop: () => observer.disconnect() };
}
