import type { ComponentProps } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';
import { styledElement } from '#storybook/src/lib/styled.tsx';

/** The bar at the top of a pane. */
export const PaneHeader = styledElement(
  'header',
  'pane-header',
  'flex h-12 shrink-0 items-center gap-0.5 border-b ps-margin pe-2',
);

/**
 * What the pane is, in the column of the faces below: the title stands where their words do. Where a
 * button takes that column, it moves up to the title.
 */
export const PaneHeaderIcon = styledElement(
  'span',
  'pane-header-icon',
  'me-[calc(var(--gap)-2px)] grid w-face shrink-0 place-items-center text-muted-foreground [button+&]:ms-1.5 [button+&]:me-0 [button+&]:w-7 [&_.lucide]:size-4.5',
  { 'aria-hidden': 'true' },
);

export const PaneHeaderTitle = ({ className, ...props }: ComponentProps<'h1'>) => (
  <h1
    dir="auto"
    data-slot="pane-header-title"
    {...props}
    className={cn('min-w-0 truncate font-semibold text-title', className)}
  />
);

type TopicProps = ComponentProps<'p'> & { readonly divider?: boolean };

/** Takes the width that is left, also while it has nothing to say. */
export const PaneHeaderTopic = ({ divider = true, className, children, ...props }: TopicProps) => (
  <p
    data-slot="pane-header-topic"
    {...props}
    className={cn(
      'mx-3 flex min-w-0 flex-1 items-center gap-3 text-muted-foreground text-note',
      className,
    )}
  >
    {divider && children && <span aria-hidden="true" className="h-4 w-px shrink-0 bg-border" />}
    <span dir="auto" className="truncate">
      {children}
    </span>
  </p>
);
