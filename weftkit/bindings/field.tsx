/** Fields, and the fieldsets that group them. */
import { useContext, useMemo } from 'react';
import {
  createParts,
  type PartProps,
  type RootProps,
  splitOptions,
} from '#weftkit/bindings/create-parts.tsx';
import {
  DescribedContext,
  FieldContext,
  type FieldDescriptionProps,
} from '#weftkit/bindings/field-context.tsx';
import type { Props } from '#weftkit/bindings/merge-props.ts';
import { extendHandle } from '#weftkit/bindings/preview.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { usePart } from '#weftkit/bindings/use-part.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { field } from '#weftkit/core/components/field/field.ts';
import { fieldOutsideState } from '#weftkit/core/components/field/field-outside.ts';
import { fieldGroup, fieldSet } from '#weftkit/core/components/field/field-set.ts';

/**
 * Each key names a slot, which becomes a component such as `FieldParts.Label`, and its value is
 * the tag rendered by default.
 */
const FieldParts = createParts(field, { label: 'label', description: 'p', error: 'div' });
const SetParts = createParts(fieldSet, { legend: 'legend', description: 'p' });

type Slots = typeof field.slots;
type SetSlots = typeof fieldSet.slots;

export type FieldProps = RootProps<typeof field.options, Slots, 'div'>;
export type FieldLabelProps = PartProps<Slots, 'label', 'label'>;
export type FieldErrorProps = PartProps<Slots, 'error', 'div'>;
export type FieldSetProps = RootProps<
  typeof fieldSet.options,
  { readonly root: SetSlots['set'] },
  'fieldset'
>;
export type FieldGroupProps = PartProps<typeof fieldGroup.slots, 'group', 'div'>;

/**
 * These are made once, outside of any render: a component created anew in each render would be a
 * new type to React, which would then remount its element. `createOutside` can be called above its
 * definition because function declarations are hoisted.
 */
const OutsideLabel = createOutside<FieldLabelProps>('label', 'field-label');
const OutsideDescription = createOutside<FieldDescriptionProps>('p', 'field-description');
const OutsideError = createOutside<FieldErrorProps>('div', 'field-error');

export function Field(given: FieldProps) {
  const [options, props] = splitOptions(field, given);
  const { name, disabled } = options;
  const handle = usePrimitive(field, options);
  // Whatever reads the context renders again when its value changes, so a new object is made only
  // when the handle, the name or the disabled state differs.
  const joinable = useMemo(
    () => extendHandle(handle, { name, disabled }),
    [handle, name, disabled],
  );
  const root = usePart(handle, 'root', {}, props);
  return (
    <FieldContext value={joinable}>
      <DescribedContext value={FieldParts.Description}>{root}</DescribedContext>
    </FieldContext>
  );
}

export function FieldLabel(props: FieldLabelProps) {
  // Only a `Field` gives this context. A label directly in a `FieldSet` is therefore a plain one.
  const Label = useContext(FieldContext) ? FieldParts.Label : OutsideLabel;
  return <Label {...props} />;
}

export function FieldDescription(props: FieldDescriptionProps) {
  // Both `Field` and `FieldSet` set this context and the nearest wins: in a field inside a
  // fieldset, the text describes the field's control and not the group.
  const Description = useContext(DescribedContext) ?? OutsideDescription;
  return <Description {...props} />;
}

/** Shows the browser's own words unless it has others. */
export function FieldError({ children = ({ message }) => message, ...props }: FieldErrorProps) {
  const inside = useContext(FieldContext);
  if (inside) return <FieldParts.Error {...props}>{children}</FieldParts.Error>;
  // Outside of a field there is no validity for `match` to be compared with. A flag such as
  // `valueMissing`, or no `match` at all, gives `false`, which renders nothing.
  return props.match === true && <OutsideError {...props}>{children}</OutsideError>;
}

export function FieldSet(given: FieldSetProps) {
  const [options, props] = splitOptions(fieldSet, given);
  // The slot is called `set`, so the tag is given separately.
  const set = usePart(usePrimitive(fieldSet, options), 'set', {}, props, 'fieldset');
  return <DescribedContext value={SetParts.Description}>{set}</DescribedContext>;
}

export const FieldLegend = SetParts.Legend;

export function FieldGroup(props: FieldGroupProps) {
  // It sets no context, so the parts inside still belong to the field or fieldset around the
  // group.
  return usePart(usePrimitive(fieldGroup, {}), 'group', {}, props);
}

/** A part of a field that stands alone: nothing but its element. */
function createOutside<Given extends FieldLabelProps | FieldDescriptionProps | FieldErrorProps>(
  tag: string,
  slot: string,
) {
  return ({ render, ...given }: Given) => {
    // `value` and `match` mean something only to the parts inside a field and would otherwise end
    // up as attributes of the element.
    const { value: _value, match: _match, ...props }: Props = given;
    // The given props come after `data-slot`, so an author's own `data-slot` replaces the default.
    return renderElement(tag, { 'data-slot': slot, ...props }, render, fieldOutsideState);
  };
}
