/*
 * Splits what the caller gives into the primitive's options and the element's props. The options
 * create the handle and are then passed on as well, because `useTextControl` takes `value` and
 * `defaultValue` from them.
 */
import { splitOptions } from '#weftkit/bindings/create-parts.tsx';
import { type TextControlProps, useTextControl } from '#weftkit/bindings/text-control.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import { textarea } from '#weftkit/core/components/input/textarea.ts';
import type { OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';

export type TextareaProps = TextControlProps<'textarea'> &
  OptionValues<typeof textarea.options> & { readonly debug?: boolean | undefined };

export function Textarea(given: TextareaProps) {
  const [options, props] = splitOptions(textarea, given);
  return useTextControl(usePrimitive(textarea, options), 'textarea', options, props);
}
