/*
 * Binds the switch primitive to React as a button in a field: the given name and disabled state
 * pass through `useFieldControl`, what it returns goes to the root, and the input part is handed
 * to `controlRender` along with the caller's `render`.
 */
import { createParts, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import { switchPrimitive } from '#weftkit/core/components/switch/switch.ts';

const Parts = createParts(switchPrimitive, { root: 'button', thumb: 'span', input: 'input' });

export type SwitchProps = RootProps<
  typeof switchPrimitive.options,
  typeof switchPrimitive.slots,
  'button'
>;

export function Switch({ disabled, name, render, ...props }: SwitchProps) {
  const field = useFieldControl({ name, disabled });
  return (
    <Parts.Root
      {...props}
      disabled={field.disabled}
      name={field.name}
      render={controlRender(field, 'button', render, <Parts.Input />)}
    />
  );
}

export const { Thumb: SwitchThumb, Input: SwitchInput } = Parts;
