/*
 * Connects the number input to a form field around it. NumberInput takes name and disabled as the
 * field context settles them and adds the hidden input after its children, so callers needn't
 * write it. NumberInputControl hands its element to controlRender together with what the field
 * context knows.
 */
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import {
  controlRender,
  useFieldControl,
  useFieldControlId,
} from '#weftkit/bindings/field-context.tsx';
import { followedBy } from '#weftkit/bindings/followed-by.tsx';
import { withInitialValue } from '#weftkit/bindings/initial-value.ts';
import { useNearest } from '#weftkit/bindings/scope.tsx';
import { numberInput } from '#weftkit/core/components/number-input/number-input.ts';

const Parts = createParts(numberInput, {
  root: 'div',
  group: 'div',
  control: 'input',
  increment: 'button',
  decrement: 'button',
  'scrub-area': 'div',
  'scrub-area-cursor': 'div',
  'hidden-input': 'input',
});

/**
 * The id comes from the field context, so callers can't give it here.
 */
export type NumberInputProps = Omit<
  RootProps<typeof numberInput.options, typeof numberInput.slots, 'div'>,
  'controlId'
>;
export type NumberInputControlProps = PartProps<typeof numberInput.slots, 'control', 'input'>;

export function NumberInput({ disabled, name, children, ...props }: NumberInputProps) {
  const field = useFieldControl({ name, disabled });
  return (
    <Parts.Root
      {...props}
      disabled={field.disabled}
      name={field.name}
      controlId={useFieldControlId()}
    >
      {followedBy(children, <Parts.HiddenInput />)}
    </Parts.Root>
  );
}

export function NumberInputControl({ render, ...props }: NumberInputControlProps) {
  // Asked first, so that a misplaced control fails with the names of both components.
  if (!useNearest(numberInput)) {
    throw new Error('NumberInputControl must be used inside <NumberInput>.');
  }
  const field = useFieldControl();
  return (
    <Parts.Control {...props} render={controlRender(field, 'input', withInitialValue(render))} />
  );
}

/**
 * The root, control and hidden input aren't handed out here, since the components above wrap or
 * place them.
 */
export const {
  Group: NumberInputGroup,
  Increment: NumberInputIncrement,
  Decrement: NumberInputDecrement,
  ScrubArea: NumberInputScrubArea,
  ScrubAreaCursor: NumberInputScrubAreaCursor,
} = Parts;
