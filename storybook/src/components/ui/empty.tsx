/*
 * Lays out a centred placeholder from plain elements that share no state: a header with media,
 * title and description, then content such as buttons. Each carries a `data-slot` for styles to
 * select it by.
 */
import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';

export const Empty = styledElement(
  'div',
  'empty',
  'flex min-w-0 flex-1 flex-col items-center justify-center gap-3 text-balance p-6 text-center',
);

export const EmptyHeader = styledElement(
  'div',
  'empty-header',
  'flex max-w-sm flex-col items-center gap-0.5',
);

type EmptyMediaProps = ComponentProps<'div'> & { readonly variant?: 'default' | 'icon' };

/**
 * Its slot is called `empty-icon`, so selectors must use that name. The box and the icon size come
 * only with the `icon` variant; by default the media keeps its own size.
 */
export const EmptyMedia = ({ variant = 'default', className, ...props }: EmptyMediaProps) => (
  <div
    data-slot="empty-icon"
    data-variant={variant}
    {...props}
    className={cn(
      'mb-2 grid shrink-0 place-items-center',
      variant === 'icon' &&
        'size-10 rounded-lg bg-muted text-muted-foreground [&_.lucide]:size-4.75',
      className,
    )}
  />
);

export const EmptyTitle = styledElement('div', 'empty-title', 'wrap-anywhere font-medium');

export const EmptyDescription = styledElement(
  'div',
  'empty-description',
  'wrap-anywhere text-muted-foreground text-note [&_a]:underline [&_a]:underline-offset-3',
);

export const EmptyContent = styledElement(
  'div',
  'empty-content',
  'flex w-full max-w-sm min-w-0 flex-col items-center gap-3',
);
