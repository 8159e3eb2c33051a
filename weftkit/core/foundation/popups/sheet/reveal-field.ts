/** Keeps the field that somebody writes in clear of the keyboard and of the sheet's edges. */
import { on } from '#weftkit/core/foundation/kernel/events.ts';
import { activeElement } from '#weftkit/core/foundation/platform/composed.ts';
import { visibleViewport } from '#weftkit/core/foundation/platform/viewport.ts';
import { sheetAt } from '#weftkit/core/foundation/popups/sheet/attached.ts';
import { scrollAreaAt } from '#weftkit/core/foundation/popups/sheet/axis.ts';

const MARGIN_PX = 16;

const WRITTEN =
  'textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file], [type=color], [type=button], [type=submit], [type=reset], [type=image])';

export function revealFocused(sheet: HTMLElement, calm: boolean) {
  const field = activeElement(sheet.ownerDocument);
  if (field === sheet || sheetAt(field) !== sheet) return;
  const area = scrollAreaAt(field, sheet, 'bottom');
  if (!area || !field) return;
  const box = field.getBoundingClientRect();
  const around = area.getBoundingClientRect();
  const seen = visibleViewport();
  const below = box.bottom + MARGIN_PX - Math.min(around.bottom, seen.y + seen.height);
  const above = box.top - MARGIN_PX - around.top;
  const top = below > 0 ? below : Math.min(0, above);
  if (top) area.scrollBy({ top, behavior: calm ? 'instant' : 'smooth' });
}

/**
 * Focuses a field that a finger touches, without the scrolling that iOS would do for it: that moves the
 * whole page, and the sheet with it.
 */
export const focusInPlace = (sheet: HTMLElement, isMoving: () => boolean) =>
  on(
    sheet.ownerDocument,
    'touchend',
    (event) => {
      const { target, cancelable } = event;
      if (!(target instanceof HTMLElement) || !target.matches(WRITTEN) || !cancelable) return;
      const isFocused = activeElement(sheet.ownerDocument) === target;
      if (isFocused || isMoving() || sheetAt(target) !== sheet) return;
      event.preventDefault();
      target.focus({ preventScroll: true });
    },
    { capture: true, passive: false },
  );
