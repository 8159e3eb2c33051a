import type { ReactNode } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

type ProjectEmptyProps = {
  readonly title: string;
  readonly description: string;
  readonly action?: ReactNode;
  /** Something is being dragged over it. */
  readonly active?: boolean;
  readonly className?: string;
};

/** A section without anything in it: on one line, so that several of them fit a pane. */
export const ProjectEmpty = ({
  title,
  description,
  action,
  active,
  className,
}: ProjectEmptyProps) => (
  <div
    className={cn(
      'flex flex-wrap items-center gap-x-4 gap-y-2 rounded-lg border border-edge border-dashed px-3.5 py-3 transition-colors duration-150 motion-reduce:transition-none',
      active && 'border-primary bg-primary-soft',
      className,
    )}
  >
    <div className="min-w-40 flex-1">
      <p className="font-medium text-body">{title}</p>
      <p className="text-muted-foreground text-note">{description}</p>
    </div>
    {action}
  </div>
);
