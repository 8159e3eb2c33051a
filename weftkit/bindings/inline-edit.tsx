/*
 * Binds the inline edit to React, with a button for the value and an input for editing; the value
 * is wrapped so that, without children, it shows its text.
 */
import { createParts, type PartProps } from '#weftkit/bindings/create-parts.tsx';
import { inlineEdit } from '#weftkit/core/components/inline-edit/inline-edit.ts';

const Parts = createParts(inlineEdit, { root: 'span', value: 'button', input: 'input' });

export type InlineEditValueProps = PartProps<typeof inlineEdit.slots, 'value', 'button'>;

export const { Root: InlineEdit, Input: InlineEditInput } = Parts;

/** Shows the text, unless it has something else to show. */
export const InlineEditValue = ({
  children = ({ value }) => value,
  ...props
}: InlineEditValueProps) => <Parts.Value {...props}>{children}</Parts.Value>;
