/** What the browser does for native controls in a form, for controls made of other elements. */

/** Two of these in a form without a submit button, and Enter no longer submits it. */
const BLOCKING = new Set([
  'text',
  'search',
  'url',
  'tel',
  'email',
  'password',
  'date',
  'month',
  'week',
  'time',
  'datetime-local',
  'number',
]);

const messages = new Map<string, string>();
/** Forms, or documents for controls without one, whose focus an invalid control took in this task. */
const claimed = new Set<Node>();

/** Submits a form as Enter in one of its fields would. */
export function submitImplicitly(form: HTMLFormElement | null | undefined) {
  if (!form) return;
  const root = form.getRootNode() as Document | ShadowRoot | Element;
  const buttons = root.querySelectorAll<HTMLButtonElement | HTMLInputElement>(
    'button, input[type=submit], input[type=image]',
  );
  const button = Array.from(buttons).find(
    ({ form: owner, type }) => owner === form && (type === 'submit' || type === 'image'),
  );
  if (button) {
    if (!button.matches(':disabled')) button.click();
    return;
  }
  const blocking = Array.from(form.elements).filter(
    (field) => field instanceof HTMLInputElement && BLOCKING.has(field.type),
  );
  if (blocking.length <= 1) form.requestSubmit();
}

/** Tells the page of a change that the person made to a control, once everything has settled. */
export function dispatchChange(
  element: Element | null | undefined,
  types: readonly ('input' | 'change')[] = ['input', 'change'],
) {
  if (!element) return;
  queueMicrotask(() => {
    if (!element.isConnected) return;
    if (types.includes('input')) {
      element.dispatchEvent(new Event('input', { bubbles: true, composed: true }));
    }
    if (types.includes('change')) element.dispatchEvent(new Event('change', { bubbles: true }));
  });
}

/** The browser's own words, in its own language, for a required control that is empty. */
export function valueMissingMessage(type: string) {
  if (typeof document === 'undefined') return '';
  let message = messages.get(type);
  if (message === undefined) {
    const control = document.createElement(type === 'select' ? 'select' : 'input');
    if (control instanceof HTMLInputElement) control.type = type;
    control.name = 'message';
    control.required = true;
    message = control.validationMessage;
    messages.set(type, message);
  }
  return message;
}

/**
 * Of all invalid controls that one submit finds, the first takes the focus. Later claims of the same
 * task are refused.
 */
export function claimInvalidFocus(element: HTMLElement, form: HTMLFormElement | null | undefined) {
  const owner = form ?? element.ownerDocument;
  if (claimed.has(owner)) return;
  claimed.add(owner);
  setTimeout(() => claimed.delete(owner));
  element.focus();
}

export const invalidFocusClaimed = (
  element: HTMLElement,
  form: HTMLFormElement | null | undefined,
) => claimed.has(form ?? element.ownerDocument);
