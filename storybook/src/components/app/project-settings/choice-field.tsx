import { type ReactNode, useId } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import {
  Select,
  SelectContent,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';

type ChoiceFieldProps = {
  readonly id?: string;
  /** Shown above it, unless `name` says all. */
  readonly label?: string;
  readonly name: string;
  readonly value: string;
  readonly disabled: boolean;
  readonly error: string;
  readonly help?: string;
  /** Beside the picker. */
  readonly mark?: ReactNode;
  readonly onValueChange: (value: string) => void;
  /** Its items. */
  readonly children: ReactNode;
};

/** One of several, saved as soon as it is picked. */
export function ChoiceField({
  id,
  label,
  name,
  help,
  error,
  mark,
  children,
  onValueChange,
  ...select
}: ChoiceFieldProps) {
  const [own, hint] = [useId(), useId()];
  return (
    <div className="flex min-w-0 flex-col gap-1.25">
      {label && (
        <Label htmlFor={id ?? own} className="wrap-anywhere">
          {label}
        </Label>
      )}
      <div className="flex min-w-0 items-center gap-2.5">
        {/* A form or a bot can empty a picker, and here one always holds. */}
        <Select {...select} onValueChange={(value) => value && onValueChange(value)}>
          <SelectTrigger
            id={id ?? own}
            aria-label={name}
            aria-describedby={help ? hint : undefined}
            className="w-64 max-w-full"
          >
            <SelectValue />
          </SelectTrigger>
          <SelectContent position="popper">{children}</SelectContent>
        </Select>
        {mark}
      </div>
      {help && (
        <p id={hint} className="text-pretty text-muted-foreground text-note">
          {help}
        </p>
      )}
      <FormError>{error}</FormError>
    </div>
  );
}
