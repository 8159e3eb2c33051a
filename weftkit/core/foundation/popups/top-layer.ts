/** Elements that the browser shows above everything else, whatever stands around them. */
import { restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

export const isOnTop = (element: Element) => element.matches(':popover-open');

export function showOnTop(element: HTMLElement) {
  try {
    element.popover = 'manual';
    if (!isOnTop(element)) element.showPopover();
  } catch {
    // It left the page meanwhile, or the web view has no such layer: then it shows where it stands.
  }
}

export function hideFromTop(element: HTMLElement) {
  try {
    if (isOnTop(element)) element.hidePopover();
  } catch {
    // It's hidden already.
  }
}

/** Puts an element above those that were shown after it. The focus stays where it is. */
export function raise(element: HTMLElement) {
  if (!element.isConnected || !isOnTop(element)) return;
  const focused = activeElement(element.ownerDocument);
  hideFromTop(element);
  showOnTop(element);
  if (focused instanceof HTMLElement && activeElement(element.ownerDocument) !== focused) {
    restoreFocus(focused);
  }
}
