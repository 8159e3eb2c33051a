import { type TextControlProps, useTextControl } from '#weftkit/bindings/text-control.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { textarea } from '#weftkit/core/components/input/textarea.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';

export type TextareaProps = TextControlProps<'textarea'> &
  OptionValues<typeof textarea.options> & { readonly debug?: boolean | undefined };

export function Textarea({
  value,
  defaultValue,
  onValueChange,
  controller,
  autoResize,
  onSubmit,
  submitShortcut,
  debug: _debug,
  ...props
}: TextareaProps) {
  const handle = usePrimitive(textarea, {
    value,
    defaultValue,
    onValueChange,
    controller,
    autoResize,
    onSubmit,
    submitShortcut,
  });
  return useTextControl(handle, 'textarea', { value, defaultValue }, props);
}
