/*
 * Binds the segmented control primitive to React. The group joins the field around it as one
 * control and hands the resulting name and disabled state to the primitive's root, while each item
 * renders a button together with an input for the same value.
 */
import type { ReactNode } from 'react';
import { createParts, type PartProps, type RootProps } from '#weftkit/bindings/create-parts.tsx';
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import type { Choosing } from '#weftkit/bindings/radio.tsx';
import { segmentedControl } from '#weftkit/core/components/segmented-control/segmented-control.ts';

const Parts = createParts(segmentedControl, {
  root: 'div',
  item: 'button',
  input: 'input',
  indicator: 'span',
});

type Slots = typeof segmentedControl.slots;
type Given = RootProps<typeof segmentedControl.options, Slots, 'div'>;

export type SegmentedControlProps<Value extends string | null = string | null> = Choosing<
  Given,
  Value
>;
export type SegmentedControlItemProps = PartProps<Slots, 'item', 'button'>;

export function SegmentedControl<Value extends string | null = string | null>(
  props: SegmentedControlProps<Value>,
): ReactNode;
export function SegmentedControl({ disabled, name, render, ...props }: SegmentedControlProps) {
  const field = useFieldControl({ name, disabled });
  return (
    <Parts.Root
      {...props}
      disabled={field.disabled}
      name={field.name}
      render={controlRender(field, 'div', render)}
    />
  );
}

export function SegmentedControlItem({ render, ...props }: SegmentedControlItemProps) {
  // Read without being taken out of `props`, since the item needs both as much as its input does.
  const { value, disabled } = props;
  const input = <Parts.Input value={value} disabled={disabled} />;
  // Given `undefined` for a field, an item joins none: the group has already joined on behalf of
  // its items.
  return <Parts.Item {...props} render={controlRender(undefined, 'button', render, input)} />;
}

export const { Input: SegmentedControlInput, Indicator: SegmentedControlIndicator } = Parts;
