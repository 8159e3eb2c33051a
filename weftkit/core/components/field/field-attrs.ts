/** What a field tells its parts and its control. */
import type { Validity, ValidityKey } from '#weftkit/core/components/field/field-control.ts';
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import { fieldControlId } from '#weftkit/core/foundation/forms/labels.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

export type FieldState = {
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  name: string | undefined;
  /** The owner's word on whether the value will do; the controls' own counts where it is missing. */
  external: boolean | undefined;
  focused: boolean;
  /** Nobody is told of an error before they tried to submit. */
  revealed: boolean;
  validity: Validity;
  required: boolean;
  /** The ids of the parts that are in the page. */
  labels: readonly string[];
  descriptions: readonly string[];
  errors: readonly string[];
  /** Whether those ids are known: the first render can only expect them. */
  bound: boolean;
  /** The control's own id, where that isn't the field's. */
  controlId: string | undefined;
  /** Whether a native label can name the control. */
  labelable: boolean;
  /** A plain button, whose own text is part of its name. */
  namedByContent: boolean;
};

/** True and false decide; a key shows an error only while that is what fails. */
type Match = boolean | ValidityKey;

export const isShown = ({ external, revealed }: FieldState) => external ?? revealed;

export const isInvalid = ({ external, validity }: FieldState) => external ?? !validity.valid;

/** What whoever renders a part of the field gets to see. */
export function fieldState(state: FieldState) {
  const shown = isShown(state);
  const invalid = isInvalid(state);
  return {
    disabled: isDisabled(state),
    required: state.required,
    focused: state.focused,
    invalid: shown && invalid,
    valid: state.external === undefined && shown && !invalid,
  };
}

export function dataAttrs(state: FieldState): Attributes {
  const { disabled, required, focused, invalid, valid } = fieldState(state);
  return {
    'data-disabled': disabled ? '' : undefined,
    'data-required': required ? '' : undefined,
    'data-focused': focused ? '' : undefined,
    'data-invalid': invalid ? '' : undefined,
    'data-valid': valid ? '' : undefined,
  };
}

export function errorShown(state: FieldState, { match }: { readonly match?: Match | undefined }) {
  if (typeof match === 'boolean') return match;
  const { disabled, invalid } = fieldState(state);
  if (disabled || !invalid) return false;
  return !match || (state.external === undefined && state.validity.flags[match] === true);
}

/** Reads `match` from the text of an attribute. */
export function matchAttribute(text: string | null): Match | undefined {
  if (text === null) return undefined;
  if (text === '' || text === 'true') return true;
  return text === 'false' ? false : (text as ValidityKey);
}

/** The control's attributes. `describedBy` are the ids that describe it apart from the field. */
export function controlAttrs(
  state: FieldState,
  fieldId: string,
  own: { readonly id?: string | undefined; readonly describedBy?: string | undefined },
): Attributes {
  const id = own.id ?? fieldControlId(fieldId);
  const { labels, descriptions, errors } = references(state, fieldId);
  const named = labels.length && state.namedByContent ? [...labels, id] : labels;
  const described = [own.describedBy, ...descriptions, ...errors].filter(Boolean);
  return {
    ...dataAttrs(state),
    id,
    'aria-labelledby': named.join(' ') || undefined,
    'aria-describedby': described.join(' ') || undefined,
    'aria-invalid': fieldState(state).invalid ? 'true' : undefined,
    disabled: state.disabled ? '' : undefined,
  };
}

/** The ids of the parts around the control. */
export function references(
  state: FieldState,
  fieldId: string,
): Pick<FieldState, 'labels' | 'descriptions' | 'errors'> {
  if (state.bound) return state;
  return {
    labels: [`${fieldId}-label`],
    descriptions: [`${fieldId}-description`],
    errors: errorShown(state, {}) ? [`${fieldId}-error`] : [],
  };
}
