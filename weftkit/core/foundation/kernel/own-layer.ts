import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';

/** The elements that show popups, whether they're open or not, with how many use each as one. */
export const popupElements = pageWide(
  'weftkit.popup-elements@1',
  () => new Map<Element, { count: number; readonly stop: () => void }>(),
);

/**
 * Whether something happened in an element itself, and not in a popup that stands in it, or that a
 * framework only tells about as if it did. What people do in a popup is none of its surroundings'
 * business: letters typed in a dialog are no search in the menu that it was opened from.
 */
export function inOwnLayer(element: Element, event: Event) {
  for (const place of event.composedPath()) {
    if (place === element) return true;
    if (popupElements.has(place as Element)) return false;
  }
  return false;
}
