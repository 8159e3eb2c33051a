import {
  FIELD_SIZES,
  type FieldSize,
  TEXT_FIELD,
} from '#storybook/src/components/ui/field-look.ts';
import { cutText } from '#storybook/src/lib/cut-text.ts';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { Input as KitInput, type InputProps as KitInputProps } from '#weftkit/bindings/input.tsx';

export type InputProps = Omit<KitInputProps, 'size'> & { readonly size?: FieldSize };

export const Input = ({ size = 'default', className, onValueChange, ...props }: InputProps) => (
  <KitInput
    dir="auto"
    data-size={size}
    {...props}
    // The browser keeps people to the limit, but not a bot that fills the field in.
    onValueChange={(value, details) => onValueChange?.(cutText(value, props.maxLength), details)}
    className={withClasses([TEXT_FIELD, FIELD_SIZES[size]], className)}
  />
);
