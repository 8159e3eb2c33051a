/** The elements that show popups, whether they're open or not. */

import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { composedClosest, composedContains } from '#weftkit/core/foundation/platform/composed.ts';
import { createShared, type Use } from '#weftkit/core/foundation/platform/shared.ts';

const elements = pageWide('weftkit.popup-elements@1', () => new Map<Element, Use>());

/** Counts an element as a popup's until the release. */
export const registerPopupElement = createShared((_element: Element) => () => {}, elements);

export const inPopupElement = (target: Node) =>
  [...elements.keys()].some((element) => composedContains(element, target));

/** Whether an event is an element's own, and not that of a popup of the same kind inside it. */
export function ownsEvent(
  element: HTMLElement,
  event: Event,
  selector = `[data-slot="${element.dataset.slot}"]`,
) {
  const target = event.composedPath()[0];
  return target instanceof Node && composedClosest(target, selector) === element;
}
