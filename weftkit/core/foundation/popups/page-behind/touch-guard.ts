/**
 * Keeps a finger from scrolling the page behind a popup.
 *
 * iOS scrolls it even when it's locked, as soon as nothing under the finger scrolls any further.
 */

import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import { writeStyle } from '#weftkit/core/foundation/kernel/styles.ts';
import { scrolls } from '#weftkit/core/foundation/platform/scrolls.ts';

const GUARD = 'data-scroll-guard';

export function guardTouch(popup: HTMLElement) {
  const doc = popup.ownerDocument;
  writeStyle(
    doc,
    'weftkit-scroll-guard',
    `[${GUARD}], [${GUARD}] * { overscroll-behavior: contain }`,
  );
  const marked = !popup.hasAttribute(GUARD);
  if (marked) popup.setAttribute(GUARD, '');

  let scrollsPage = false;
  const ends = [
    () => {
      if (marked) popup.removeAttribute(GUARD);
    },
    on(
      doc,
      'touchstart',
      (event) => {
        scrollsPage = !isZooming(event) && !isInUse(event);
      },
      { capture: true, passive: true },
    ),
    on(
      doc,
      'touchmove',
      (event) => {
        if (scrollsPage && event.cancelable) event.preventDefault();
      },
      { passive: false },
    ),
  ];
  return joinReleases(ends);
}

/** Pinching, or looking around in a page that is enlarged. */
const isZooming = ({ touches }: TouchEvent) =>
  touches.length > 1 || (visualViewport?.scale ?? 1) !== 1;

/** Whether the finger scrolls something itself, moves a slider or extends a selection. */
function isInUse(event: TouchEvent) {
  const path = event.composedPath().filter((target) => target instanceof HTMLElement);
  const { body, documentElement } = document;
  const isPage = (element: HTMLElement) => element === body || element === documentElement;
  return (
    path.some((element) => !isPage(element) && (scrolls(element, 'x') || scrolls(element, 'y'))) ||
    path.some((element) => element.matches('input[type=range]')) ||
    getSelection()?.type === 'Range'
  );
}
