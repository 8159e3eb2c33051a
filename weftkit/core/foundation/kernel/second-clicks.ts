/**
 * Who clicks twice means one thing. Where the first click has closed the popup that it was in, the second
 * would press whatever lay beneath, or what has opened there instead.
 */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { popupElements } from '#weftkit/core/foundation/kernel/own-layer.ts';

/** The popups that the last presses were in. Clicks won't do: those that only close a popup are kept from us. */
let popup: HTMLElement | undefined;
let before: HTMLElement | undefined;
let isNobodys = false;

export function watchSecondClicks(doc: Document) {
  on(doc, 'pointerdown', hearPress, true);
  on(doc, 'click', hearClick, true);
  on(doc, 'dblclick', drop, true);
}

function hearPress(event: PointerEvent) {
  before = popup;
  popup = event.composedPath().find(isPopup);
}

function hearClick(event: MouseEvent) {
  isNobodys = event.detail > 1 && before !== undefined && !isOpen(before);
  if (!isNobodys) return;
  // A third one is as little meant.
  popup = before;
  drop(event);
}

function drop(event: MouseEvent) {
  if (!isNobodys) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

const isPopup = (place: EventTarget): place is HTMLElement => popupElements.has(place as Element);

const isOpen = (element: HTMLElement) =>
  element.isConnected && !element.inert && element.checkVisibility();
