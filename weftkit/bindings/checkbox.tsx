/*
 * Binds the checkbox primitive to a `button` root with an indicator and a form input. `Checkbox`
 * looks for a group and a field around it, lets the field settle its name and disabled state, and
 * hands these on together with the group's API. The input is passed to the root's render function,
 * so callers needn't place it themselves.
 */
import { createContext, type ReactNode, useContext } from 'react';
import { createParts, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { controlRender, FieldContext, useJoinField } from '#weftkit/bindings/field-context.tsx';
import { reading } from '#weftkit/bindings/preview.ts';
import { checkbox } from '#weftkit/core/components/checkbox/checkbox.ts';
import type { CheckboxGroup } from '#weftkit/core/components/checkbox/checkbox-group.ts';
import type { Indeterminate } from '#weftkit/core/foundation/forms/toggle-control.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

const Parts = createParts(checkbox, { root: 'button', indicator: 'span', input: 'input' });

type Given = RootProps<typeof checkbox.options, typeof checkbox.slots, 'button'>;

/** Only a checkbox that was given the state between on and off tells of it. */
export type CheckboxProps<Checked extends boolean | Indeterminate = boolean | Indeterminate> = Omit<
  Given,
  'group' | 'checked' | 'defaultChecked' | 'onCheckedChange'
> & {
  readonly checked?: Checked | undefined;
  readonly defaultChecked?: Checked | undefined;
  /**
   * `boolean` is always part of the type, because a checkbox that was given just `true` can still
   * change to false. The state in between is added when `Checked` contains it.
   */
  readonly onCheckedChange?:
    | ((checked: boolean | Extract<Checked, Indeterminate>, details: ChangeDetails) => void)
    | undefined;
};

/** The component that holds the values of the checkboxes inside it, if there is one. */
export const CheckboxGroupContext = createContext<
  { readonly instance: object; readonly api: CheckboxGroup } | undefined
>(undefined);

/**
 * Callers see this signature, in which `Checked` falls back to `boolean`; the implementation below
 * works with the wide type.
 */
export function Checkbox<Checked extends boolean | Indeterminate = boolean>(
  props: CheckboxProps<Checked>,
): ReactNode;
export function Checkbox({ disabled, name, render, ...props }: CheckboxProps) {
  const group = useContext(CheckboxGroupContext);
  // Read inside a group too, where it goes unused, because hooks have to run in the same order on
  // every render.
  const nearest = useContext(FieldContext);
  // A group belongs to the field as a whole.
  const field = useJoinField(group ? undefined : nearest, { name, disabled });
  return (
    <Parts.Root
      {...props}
      group={group && reading(group, () => group.api)}
      disabled={field.disabled}
      name={field.name}
      render={controlRender(field, 'button', render, <Parts.Input />)}
    />
  );
}

export const { Indicator: CheckboxIndicator, Input: CheckboxInput } = Parts;
