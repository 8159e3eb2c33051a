/** Finds the form control that a label or a field stands for, and puts it to use. */

/** Kit controls and native ones. Hidden inputs are no controls to a person. */
const CONTROLS = [
  '[data-slot="slider"]',
  '[data-slot="color-picker"]',
  '[data-slot="date-input"]',
  '[data-slot="time-input"]',
  'input:not([type="hidden"]):not([aria-hidden="true"])',
  'select',
  'textarea',
  '[data-slot="checkbox-group"]',
  '[role="checkbox"]',
  '[role="switch"]',
  '[role="radiogroup"]',
  '[role="radio"]',
  '[role="combobox"]',
  '[role="slider"]',
  '[role="spinbutton"]',
  '[role="textbox"]',
  '[role="listbox"]',
  '[data-slot="file-input-trigger"]',
].join();

/** Whatever is pressed to write or choose in it. */
export const EDITABLE = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';

const CHECKABLE = '[role="checkbox"], [role="switch"], [role="radio"]';
const CHECKABLE_INPUT = 'input[type="checkbox"], input[type="radio"]';

/** The root itself where it is a control, else the first one inside it that is accepted. */
export function findControl(
  root: HTMLElement,
  accepts: (control: HTMLElement) => boolean = () => true,
): HTMLElement | undefined {
  if (isControl(root)) return root;
  return Array.from(root.querySelectorAll<HTMLElement>(CONTROLS)).find(
    (control) => isControl(control) && accepts(control),
  );
}

/** Does what a press on the control's own label would do. */
export function activateControl(control: HTMLElement, event?: Event) {
  if (
    control.matches(`${CHECKABLE}, ${CHECKABLE_INPUT}, button:not([role]), [role="radiogroup"]`)
  ) {
    control.click();
  } else {
    focusTarget(control).focus();
  }
  event?.preventDefault();
}

/** Several controls in one take the focus at the first of them. */
function focusTarget(control: HTMLElement) {
  if (control.role !== 'group') return control;
  return (
    control.querySelector<HTMLElement>('input:not([type="hidden"])') ??
    control.querySelector<HTMLElement>('[tabindex="0"]') ??
    control
  );
}

/** The root of a slider with one thumb stands aside: that thumb is the control. */
const isControl = (element: HTMLElement) =>
  element.matches(CONTROLS) &&
  (element.dataset.slot !== 'slider' ||
    element.querySelector('[data-slot="slider-thumb"][data-index="1"]') !== null);
