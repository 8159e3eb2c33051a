import { TEXT_FIELD } from '#storybook/src/components/ui/field-look.ts';
import { cutText } from '#storybook/src/lib/cut-text.ts';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { Textarea as KitTextarea, type TextareaProps } from '#weftkit/bindings/textarea.tsx';

/** Grows with its text. */
export const Textarea = ({ className, onValueChange, ...props }: TextareaProps) => (
  <KitTextarea
    dir="auto"
    autoResize
    {...props}
    onValueChange={(value, details) => onValueChange?.(cutText(value, props.maxLength), details)}
    className={withClasses(
      ['min-h-16 resize-none rounded-md px-2.5 py-1.5 text-body', TEXT_FIELD],
      className,
    )}
  />
);
