/** Which presses in a sheet may move it. */

// What is written in, or says so itself, keeps its presses.
const NEVER =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"]), [draggable="true"], [data-drawer-no-drag]';
// A finger that moves there means the sheet; a mouse means what it presses.
const PRESSABLE =
  'a[href], button, label, summary, [role="button"], [role="link"], [role="slider"], [tabindex]:not([tabindex="-1"])';

/** Whether something in the sheet, from the target outwards, matches. */
function isWithin(selector: string, target: Element, sheet: HTMLElement) {
  const match = target.closest(selector);
  return match !== null && match !== sheet && sheet.contains(match);
}

export const mayDrag = (target: EventTarget | null, sheet: HTMLElement): target is Element =>
  target instanceof Element && !isWithin(NEVER, target, sheet);

/** Whether a mouse may take hold of the sheet there. */
export const isDragSurface = (target: Element, sheet: HTMLElement) =>
  !isWithin(PRESSABLE, target, sheet);
