/** What the text input and the text area share as components. */
import { controlRender, useFieldControl } from '#weftkit/bindings/field-context.tsx';
import type { ElementProps, HandleOf, SlotState } from '#weftkit/bindings/handle.ts';
import { usePartElement } from '#weftkit/bindings/use-part.tsx';
import type { input } from '#weftkit/core/components/input/input.ts';
import type { textarea } from '#weftkit/core/components/input/textarea.ts';
import type { textOptions } from '#weftkit/core/foundation/forms/text-field.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';

type Tag = 'input' | 'textarea';

/** The props of the element, whose text is an option of the component. */
export type TextControlProps<Element extends Tag> = Omit<
  ElementProps<Element, SlotState<typeof input.slots, 'root'>>,
  'value' | 'defaultValue' | 'onSubmit'
>;

type Text = Pick<OptionValues<typeof textOptions>, 'value' | 'defaultValue'>;

/** Renders the text field as the control of the field around it. */
export function useTextControl(
  handle: HandleOf<typeof input> | HandleOf<typeof textarea>,
  tag: Tag,
  { value, defaultValue }: Text,
  { render, ...props }: TextControlProps<Tag>,
) {
  const { disabled = false, readOnly, required, onChange = () => {} } = props;
  const field = useFieldControl({ name: props.name, disabled });
  const author = {
    ...props,
    name: field.name,
    // React warns of a field whose value it holds while nobody listens.
    ...(value === undefined ? { defaultValue } : { value, onChange }),
    render: controlRender(field, tag, render),
  };
  const slotProps = { disabled: field.disabled, readOnly, required };
  return usePartElement(handle, 'root', slotProps, author, tag);
}
