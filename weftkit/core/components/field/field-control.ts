/** What the browser says of the controls in a field: whether their values will do, and why not. */
import { isPopupElement } from '#weftkit/core/foundation/popups/display/popup-elements.ts';

/** In the order in which browsers list them. */
export const validityKeys = [
  'valueMissing',
  'typeMismatch',
  'patternMismatch',
  'tooLong',
  'tooShort',
  'rangeUnderflow',
  'rangeOverflow',
  'stepMismatch',
  'badInput',
  'customError',
] as const;

export type ValidityKey = (typeof validityKeys)[number];

export type Validity = {
  readonly valid: boolean;
  /** What fails; keys that don't are missing. */
  readonly flags: { readonly [Key in ValidityKey]?: true };
  /** The browser's own words for it. */
  readonly message: string;
};

export const VALID: Validity = { valid: true, flags: {}, message: '' };

type ValidatingControl = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Everything in a field that the browser validates; the fields inside it have their own. */
export function controlsIn(root: Element): ValidatingControl[] {
  return Array.from(root.querySelectorAll('*')).filter(
    (element): element is ValidatingControl =>
      validates(element) && element.type !== 'hidden' && nearestField(element) === root,
  );
}

/** The field that a control belongs to: what stands in a popup joins none around that. */
export function nearestField(control: Element) {
  for (let at: Element | null = control; at; at = at.parentElement) {
    if (at.matches('[data-slot="field"]')) return at;
    if (isPopupElement(at)) return null;
  }
  return null;
}

/** The first control that fails speaks for the field. */
export function readValidity(controls: readonly ValidatingControl[]): Validity {
  const failing = controls.find(({ willValidate, validity }) => willValidate && !validity.valid);
  if (!failing) return VALID;
  const flags = validityKeys.filter((key) => failing.validity[key]).map((key) => [key, true]);
  return {
    valid: false,
    flags: Object.fromEntries(flags),
    message: failing.validationMessage,
  };
}

export const isRequired = (control: Element) =>
  control.hasAttribute('required') || control.ariaRequired === 'true';

/** Elements that pages define themselves may take part in forms as native controls do. */
function validates(element: Element): element is ValidatingControl {
  if (element.matches('input, select, textarea')) return true;
  const custom = element.localName.includes('-') && customElements.get(element.localName);
  return !!custom && Reflect.get(custom, 'formAssociated') === true && 'validity' in element;
}
