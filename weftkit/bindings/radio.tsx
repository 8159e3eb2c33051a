/*
 * Binds the radio primitive to React and lets both a whole group and a single radio take part in a
 * form field. The group joins the nearest field, runs the primitive with the name and disabled
 * state that come out of it, and passes that field down. A radio compares it with the field
 * nearest to itself, and so knows whether it has one of its own to join.
 */
import { createContext, type ReactNode, useContext } from 'react';
import {
  createParts,
  type PartProps,
  type RootProps,
  splitOptions,
} from '#weftkit/bindings/create-parts.tsx';
import {
  controlRender,
  FieldContext,
  type FieldHandle,
  useJoinField,
} from '#weftkit/bindings/field-context.tsx';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { radioGroup } from '#weftkit/core/components/radio/radio.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

const Parts = createParts(radioGroup, { input: 'input', indicator: 'span' });

type Slots = typeof radioGroup.slots;
/**
 * The primitive's own `root` slot is a single radio, so the outer component takes the type of
 * `group` in its place.
 */
type Given = RootProps<typeof radioGroup.options, { readonly root: Slots['group'] }, 'div'>;

/** Only a group that may be without a choice tells of none. */
export type Choosing<Props, Value> = Omit<Props, 'value' | 'defaultValue' | 'onValueChange'> & {
  readonly value?: Value | undefined;
  readonly defaultValue?: Value | undefined;
  readonly onValueChange?:
    | ((value: string | Extract<Value, null>, details: ChangeDetails) => void)
    | undefined;
};

export type RadioGroupProps<Value extends string | null = string | null> = Choosing<Given, Value>;
export type RadioProps = PartProps<Slots, 'root', 'button'>;

/** The field that the group itself belongs to: its radios may have fields of their own. */
const GroupFieldContext = createContext<FieldHandle | undefined>(undefined);

export function RadioGroup<Value extends string | null = string | null>(
  props: RadioGroupProps<Value>,
): ReactNode;
export function RadioGroup({ render, ...given }: RadioGroupProps) {
  const [options, props] = splitOptions(radioGroup, given);
  const nearest = useContext(FieldContext);
  const field = useJoinField(nearest, options);
  // The field's answers come after the spread, because a later key wins over the same key in
  // `options`.
  const handle = usePrimitive(radioGroup, {
    ...options,
    disabled: field.disabled,
    name: field.name,
  });
  const group = usePart(
    handle,
    'group',
    {},
    { ...props, render: controlRender(field, 'div', render) },
  );
  return <GroupFieldContext value={nearest}>{group}</GroupFieldContext>;
}

export function Radio({ value, disabled, render, ...props }: RadioProps) {
  const nearest = useContext(FieldContext);
  const groupField = useContext(GroupFieldContext);
  // In a group inside field A, a radio that sees A joins nothing, while one wrapped in a field B
  // joins B.
  const field = useJoinField(nearest === groupField ? undefined : nearest, { disabled });
  // One object for both, so that the input and the button can't differ in value or disabled state.
  const own = { value, disabled: field.disabled };
  const input = <Parts.Input {...own} />;
  return usePart(
    radioGroup,
    'root',
    own,
    { ...props, render: controlRender(field, 'button', render, input) },
    'button',
  );
}

export const { Input: RadioInput, Indicator: RadioIndicator } = Parts;
