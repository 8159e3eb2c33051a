/*
 * Stacks an optional icon, a title and an optional description in a header, with an optional
 * action below.
 */
import type { ReactNode } from 'react';
import {
  Empty,
  EmptyContent,
  EmptyDescription,
  EmptyHeader,
  EmptyMedia,
  EmptyTitle,
} from '#storybook/src/components/ui/empty.tsx';

/**
 * Optional parts that are left out get no wrapper either. The checks go by truthiness, so null
 * works like undefined, but the number 0 would be printed.
 */
type EmptyPanelProps = {
  readonly icon?: ReactNode;
  readonly title: ReactNode;
  readonly description?: ReactNode;
  readonly action?: ReactNode;
  readonly className?: string | undefined;
};

/** Fills a pane that has nothing to show. */
export const EmptyPanel = ({ icon, title, description, action, className }: EmptyPanelProps) => (
  <Empty className={className}>
    <EmptyHeader>
      {icon && <EmptyMedia variant="icon">{icon}</EmptyMedia>}
      <EmptyTitle>{title}</EmptyTitle>
      {description && <EmptyDescription>{description}</EmptyDescription>}
    </EmptyHeader>
    {action && <EmptyContent>{action}</EmptyContent>}
  </Empty>
);
