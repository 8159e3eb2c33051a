/*
 * Draws a message with the role `alert` as a grid of two columns, whose first is 0 wide until an
 * svg is a direct child and then 1rem. Title and description both sit in the second column, so
 * they line up with or without an icon.
 */
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';

type AlertProps = ComponentProps<'div'> & { readonly variant?: 'default' | 'destructive' };

/** An icon in it stands before the text. */
export const Alert = ({ variant = 'default', className, ...props }: AlertProps) => (
  <div
    role="alert"
    data-slot="alert"
    data-variant={variant}
    {...props}
    className={cn(
      'group/alert grid w-full grid-cols-[0_minmax(0,1fr)] rounded-lg bg-card px-3.5 py-2.75 text-note inset-ring inset-ring-border has-[>svg]:grid-cols-[1rem_minmax(0,1fr)] has-[>svg]:gap-x-2.5 [&>svg]:mt-0.25',
      variant === 'destructive' && 'text-destructive',
      className,
    )}
  />
);

/**
 * Cut off at one line, unlike the description, which wraps.
 */
export const AlertTitle = styledElement(
  'div',
  'alert-title',
  'col-start-2 truncate font-medium text-body leading-note',
);

/**
 * Needs its own destructive colour, because its muted one would hide what it inherits from the
 * alert.
 */
export const AlertDescription = styledElement(
  'div',
  'alert-description',
  'col-start-2 wrap-anywhere text-pretty text-muted-foreground group-data-[variant=destructive]/alert:text-destructive',
);
