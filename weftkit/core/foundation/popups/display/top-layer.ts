/** Elements that the browser shows above everything else, whatever stands around them. */
import { restoreFocus } from '#weftkit/core/foundation/kernel/modality.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';

export const isOnTop = (element: Element) => element.matches(':popover-open');

/** Shows an element above all that are shown already, also when it's one of them. */
export function showOnTop(element: HTMLElement) {
  if (isOnTop(element)) raise(element);
  else show(element);
}

export function hideFromTop(element: HTMLElement) {
  try {
    if (isOnTop(element)) element.hidePopover();
  } catch {
    // It's on its way out already.
  }
}

/** Puts an element above those that were shown after it. The focus stays where it is. */
export function raise(element: HTMLElement) {
  if (!isOnTop(element)) return;
  const focused = activeElement(element.ownerDocument);
  hideFromTop(element);
  show(element);
  if (focused instanceof HTMLElement && activeElement(element.ownerDocument) !== focused) {
    restoreFocus(focused);
  }
}

function show(element: HTMLElement) {
  try {
    element.popover = 'manual';
    element.showPopover();
  } catch {
    // It left the page meanwhile.
  }
}
