/** What every control of a form can be, beside its value. */
import { isDisabled } from '#weftkit/core/foundation/forms/disabled.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

export const controlOptions = {
  disabled: 'boolean',
  readOnly: 'boolean',
  required: 'boolean',
  name: 'string',
  form: 'string',
  controller: 'value',
} as const;

export type ControlState = {
  disabled: boolean;
  /** Disabled by a fieldset around it. */
  formDisabled: boolean;
  readOnly: boolean;
  required: boolean;
};

export type FormControlState = ControlState & {
  name: string | undefined;
  /** The id of a form elsewhere in the page. */
  form: string | undefined;
};

/** What of the state follows the options. */
export const syncControl = ({
  disabled = false,
  readOnly = false,
  required = false,
  name,
  form,
}: OptionValues<typeof controlOptions>) => ({ disabled, readOnly, required, name, form });

/** Whether nobody can change its value. */
export const isLocked = (state: ControlState) => isDisabled(state) || state.readOnly;

export const controlDataAttrs = (state: Partial<ControlState>): Attributes => ({
  'data-disabled': isDisabled(state) ? '' : undefined,
  'data-readonly': state.readOnly ? '' : undefined,
  'data-required': state.required ? '' : undefined,
});

/** What a control tells whoever renders it. */
export const controlSlotState = (state: ControlState) => ({
  disabled: isDisabled(state),
  readOnly: state.readOnly,
  required: state.required,
});
