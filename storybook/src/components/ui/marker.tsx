/** A line between messages that the system wrote. */
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';

/**
 * The keys are also the names that the `variant` prop accepts, so a new look needs only a new
 * entry.
 */
const VARIANTS = {
  default: '',
  /** A rule on both sides. */
  separator:
    'justify-center before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border',
} as const;

type MarkerProps = ComponentProps<'div'> & { readonly variant?: keyof typeof VARIANTS };

/**
 * For `separator`, the lines before and after are flex items that share the free room equally,
 * which keeps the content in the middle.
 */
export const Marker = ({ variant = 'default', className, ...props }: MarkerProps) => (
  <div
    data-slot="marker"
    data-variant={variant}
    {...props}
    className={cn(
      'flex min-w-0 items-center gap-3 text-muted-foreground text-note',
      VARIANTS[variant],
      className,
    )}
  />
);

export const MarkerIcon = styledElement(
  'span',
  'marker-icon',
  'grid shrink-0 place-items-center [&_.lucide]:size-4',
);

export const MarkerContent = styledElement('span', 'marker-content', 'wrap-anywhere min-w-0');
