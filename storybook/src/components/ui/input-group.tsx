/** A text field with what belongs to it: an icon before it, small buttons after it. */

import { X } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Button, type ButtonProps } from '#storybook/src/components/ui/button.tsx';
import { FIELD_EDGE } from '#storybook/src/components/ui/field-look.ts';
import { Input, type InputProps } from '#storybook/src/components/ui/input.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import {
  InputClear,
  type InputGroupProps,
  InputGroup as KitInputGroup,
} from '#weftkit/bindings/input.tsx';

/**
 * The group draws the ring for the input inside it. Only a focused `input` counts, so a focused
 * button in the group doesn't light the whole field.
 */
const FOCUSED =
  'has-[input:focus-visible]:inset-ring-[1.5px] has-[input:focus-visible]:inset-ring-ring has-[input:focus-visible]:ring-3 has-[input:focus-visible]:ring-primary-soft';
const INVALID =
  'has-[[aria-invalid=true]]:inset-ring-[1.5px] has-[[aria-invalid=true]]:inset-ring-destructive';

export const InputGroup = ({ className, ...props }: InputGroupProps) => (
  <KitInputGroup
    {...props}
    className={withClasses(
      [
        'flex min-h-8 w-full min-w-0 items-center gap-2 rounded-md px-2.5 text-body data-disabled:opacity-55',
        FIELD_EDGE,
        FOCUSED,
        INVALID,
      ],
      className,
    )}
  />
);

type AddonProps = ComponentProps<'div'> & {
  /** On which side of the field it stands. */
  readonly align?: 'inline-start' | 'inline-end';
};

/**
 * The side is set by CSS order, so an addon may be written before or after the input. Tab order
 * still follows the markup, whatever `align` says.
 */
export const InputGroupAddon = ({ align = 'inline-start', className, ...props }: AddonProps) => (
  <div
    data-slot="input-group-addon"
    data-align={align}
    {...props}
    className={cn(
      'flex shrink-0 items-center gap-1 text-muted-foreground',
      align === 'inline-end' ? 'order-last -me-1' : 'order-first',
      className,
    )}
  />
);

/**
 * Takes away the edge, the ring and the side padding of a field that stands alone, because the
 * group draws them around everything. Full opacity when disabled matters too: the group already
 * fades to 55 percent, and a second fade inside it would multiply with that.
 */
export const InputGroupInput = ({ className, ...props }: InputProps) => (
  <Input
    {...props}
    className={withClasses(
      'h-full flex-1 bg-transparent px-0 inset-ring-0 ring-0 transition-none focus-visible:inset-ring-0 focus-visible:ring-0 aria-invalid:inset-ring-0 disabled:opacity-100',
      className,
    )}
  />
);

/**
 * `variant` and `size` stand before the spread, so a caller can replace them.
 */
export const InputGroupButton = ({ className, ...props }: ButtonProps) => (
  <Button variant="ghost" size="xs" {...props} className={withClasses('', className)} />
);

/** Empties the field. It is there only while there is something to clear. */
export const InputGroupClear = () => (
  <InputClear
    aria-label="Clear"
    render={
      <Button variant="ghost" size="icon-xs">
        <X />
      </Button>
    }
  />
);
