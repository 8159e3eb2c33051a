/*
 * Shows a text in a read-only field with a button that copies it. While the value is undefined, a
 * placeholder takes the field's place and the button can't be pressed. `useCopy` wraps the
 * caller's `onCopy` and reports how it went, which changes the button's icon and text or brings up
 * an error below.
 */
import { Check, Copy } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { FormError, FormHint } from '#storybook/src/components/app/account/account-fields.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { useCopy } from '#storybook/src/hooks/use-copy.ts';

/**
 * Only undefined means that the value is still being made; an empty string is shown and can be
 * copied.
 */
type CopyFieldProps = {
  readonly label: string;
  readonly hint?: ReactNode;
  /** Nothing while it is being made. */
  readonly value: string | undefined;
  /**
   * Does the actual copying, through `useCopy`.
   */
  readonly onCopy: (text: string) => Promise<unknown>;
};

/** A text that is there to be taken elsewhere. Dialogs give its button the focus. */
export function CopyField({ label, hint, value, onCopy }: CopyFieldProps) {
  // Ties the label to the input. While the placeholder is shown, no element has this id.
  const id = useId();
  // The error asks people to copy by hand, which is why the input selects all of its text on
  // focus. The button is `focusableWhenDisabled`, so focus given to it before the value is there
  // isn't lost once it is.
  const { copied, failed, copy } = useCopy(onCopy);

  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <Label htmlFor={id} className="wrap-anywhere">
        {label}
      </Label>
      <div className="flex min-w-0 flex-wrap items-center gap-2">
        {value === undefined ? (
          <div
            role="status"
            aria-label="Making the link"
            className="flex h-8 min-w-32 flex-1 items-center"
          >
            <Skeleton className="h-4 w-full" />
          </div>
        ) : (
          <Input
            id={id}
            readOnly
            dir="ltr"
            value={value}
            onFocus={({ currentTarget }) => currentTarget.select()}
            className="min-w-32 flex-1 font-mono text-note"
          />
        )}
        <Button
          data-copy=""
          disabled={value === undefined}
          focusableWhenDisabled
          onClick={() => value !== undefined && void copy(value)}
          className="min-w-24"
        >
          {copied ? <Check /> : <Copy />}
          <span aria-live="polite">{copied ? 'Copied' : 'Copy'}</span>
        </Button>
      </div>
      <FormError>{failed ? "Couldn't copy. Select the text and copy it yourself." : ''}</FormError>
      {hint && <FormHint>{hint}</FormHint>}
    </div>
  );
}
