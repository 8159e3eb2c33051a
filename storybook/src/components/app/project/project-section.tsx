import type { ReactNode } from 'react';
import { ProjectSectionCard } from '#storybook/src/components/app/project/project-section-card.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

export type ProjectSectionProps = {
  readonly label: string;
  readonly icon?: ReactNode;
  readonly count?: number | string | undefined;
  /** Controls at the end of the header. */
  readonly action?: ReactNode;
  readonly defaultOpen?: boolean;
  /** The header is a tinted band across the whole width. */
  readonly band?: boolean;
  /** A card of its own, which then also shows the description. */
  readonly prominent?: boolean;
  readonly description?: string;
  readonly 'aria-label'?: string;
  readonly children?: ReactNode;
};

/** Rows under a quiet heading that folds them away. */
export function ProjectSection({ prominent, ...props }: ProjectSectionProps) {
  if (prominent) return <ProjectSectionCard {...props} />;
  const { label, icon, count, action, defaultOpen = true, band, children } = props;
  const arrow = <FoldArrow className={cn('size-3.25 text-current', band && 'me-0.75')} />;
  return (
    <Collapsible
      defaultOpen={defaultOpen}
      render={<section aria-label={props['aria-label'] ?? label} />}
      className={band ? 'not-first:mt-1.5' : 'not-first:mt-1'}
    >
      <div className={cn('flex h-9 items-center', band && 'rounded-md bg-muted pe-1')}>
        <h3 className="flex h-full min-w-0 flex-1">
          <CollapsibleTrigger
            className={cn(
              'flex min-w-0 items-center gap-1.5 rounded-md px-2.5 text-note transition-colors focus-visible:outline-2 focus-visible:outline-ring focus-visible:-outline-offset-2',
              band
                ? 'flex-1 gap-2.25 [&>svg:first-child]:text-muted-foreground'
                : 'font-medium text-muted-foreground hover:text-foreground',
            )}
          >
            {band && arrow}
            {icon}
            <span className="truncate font-medium">{label}</span>
            {count !== undefined && (
              <span className={cn('tabular-nums', band ? 'text-muted-foreground' : '-ms-0.5')}>
                {band ? count : `· ${count}`}
              </span>
            )}
            {!band && arrow}
          </CollapsibleTrigger>
        </h3>
        {action}
      </div>
      {/* What is wider than the rows shows up to the edge of their panel. */}
      <CollapsibleContent className="[overflow-clip-margin:8px]">{children}</CollapsibleContent>
    </Collapsible>
  );
}
