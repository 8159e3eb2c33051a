/** What the text input and the text area tell of themselves. */
import {
  type ControlState,
  controlDataAttrs,
} from '#weftkit/core/foundation/forms/control-state.ts';
import type { TextState } from '#weftkit/core/foundation/forms/text-field.ts';
import type { Attributes, PartView } from '#weftkit/core/foundation/kernel/slot.ts';

export const textSlotProps = {
  disabled: 'boolean',
  readOnly: 'boolean',
  required: 'boolean',
} as const;

type Given = { readonly [Name in keyof typeof textSlotProps]?: boolean | undefined };

/**
 * The comparison with true turns a prop that isn't given into false: a filled field without props
 * yields filled true and the other three false.
 */
export const textSlotState = ({ filled }: TextState, { props }: PartView<unknown, Given>) => ({
  filled,
  disabled: props.disabled === true,
  readOnly: props.readOnly === true,
  required: props.required === true,
});

/**
 * Goes through textSlotState, so the attributes can't differ from the state that the slot tells. A
 * false filled becomes undefined, a true one an empty string.
 */
export const textAttrs = (state: TextState, part: PartView<unknown, Given>): Attributes =>
  flagAttrs(textSlotState(state, part));

/** Each flag as its attribute. */
export const flagAttrs = (
  flags: Partial<ControlState> & { readonly filled: boolean },
): Attributes => ({ 'data-filled': flags.filled ? '' : undefined, ...controlDataAttrs(flags) });
