/*
 * Binds the text input and its group to React. `Input` splits what it is given into the options of
 * the primitive and the props of the element, and `useTextControl` renders both. `InputGroup`
 * writes the root around its own element, so a caller needs one component for the two, and
 * `InputClear` goes inside it.
 */
import { createParts, type PartProps, splitOptions } from '#weftkit/bindings/create-parts.tsx';
import { type TextControlProps, useTextControl } from '#weftkit/bindings/text-control.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { input } from '#weftkit/core/components/input/input.ts';
import { inputGroup } from '#weftkit/core/components/input/input-group.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';

export type InputProps = TextControlProps<'input'> &
  OptionValues<typeof input.options> & { readonly debug?: boolean | undefined };

export type InputGroupProps = PartProps<typeof inputGroup.slots, 'group', 'div'>;

const GroupParts = createParts(inputGroup, { group: 'div', clear: 'button' });

export function Input(given: InputProps) {
  const [options, props] = splitOptions(input, given);
  return useTextControl(usePrimitive(input, options), 'input', options, props);
}

export function InputGroup(props: InputGroupProps) {
  return (
    <GroupParts.Root>
      <GroupParts.Group {...props} />
    </GroupParts.Root>
  );
}

/** Empties the field of the group. It shows only while there is something to clear. */
export const InputClear = GroupParts.Clear;
