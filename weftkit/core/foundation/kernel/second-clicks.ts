/**
 * Who clicks twice means one thing. Where the first click has closed the popup that it was in, the second
 * would press whatever lay beneath, or what has opened there instead.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { popupElements } from '#weftkit/core/foundation/kernel/own-layer.ts';

/** The popup that the last click was in. */
let popup: HTMLElement | undefined;
let isNobodys = false;

export function watchSecondClicks(doc: Document) {
  on(doc, 'click', hearClick, true);
  on(doc, 'dblclick', drop, true);
}

function hearClick(event: MouseEvent) {
  isNobodys = event.detail > 1 && popup !== undefined && !isOpen(popup);
  if (isNobodys) drop(event);
  else popup = event.composedPath().find(isPopup);
}

function drop(event: MouseEvent) {
  if (!isNobodys) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

const isPopup = (place: EventTarget): place is HTMLElement => popupElements.has(place as Element);

const isOpen = (element: HTMLElement) =>
  element.isConnected && !element.inert && element.checkVisibility();
