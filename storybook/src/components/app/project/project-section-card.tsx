import type { ProjectSectionProps } from '#storybook/src/components/app/project/project-section.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { RollingNumber } from '#storybook/src/components/ui/rolling-number.tsx';

/** A section that stands out as a card. */
export const ProjectSectionCard = ({
  icon,
  label,
  description,
  count,
  action,
  defaultOpen = true,
  'aria-label': name = label,
  children,
}: Omit<ProjectSectionProps, 'band' | 'prominent'>) => (
  <Collapsible
    defaultOpen={defaultOpen}
    render={<section aria-label={name} />}
    className="rounded-xl bg-card p-1 inset-ring inset-ring-border"
  >
    <header className="flex items-center gap-0.5 py-1.75 ps-2 pe-1.5">
      {icon && (
        <span className="me-2.5 grid size-8 shrink-0 place-items-center rounded-md bg-accent text-muted-foreground [&_svg]:size-4">
          {icon}
        </span>
      )}
      <div className="min-w-0 flex-1">
        <h2 className="flex font-semibold text-body leading-4.5">
          <CollapsibleTrigger className="flex min-w-0 items-center gap-1.75 rounded-sm">
            <span className="truncate">{label}</span>
            {count !== undefined && (
              <span className="h-4 min-w-4.5 rounded-full bg-secondary px-1.25 text-center font-medium text-[11px] leading-4 tabular-nums">
                {typeof count === 'number' ? <RollingNumber value={count} /> : count}
              </span>
            )}
            <FoldArrow className="size-3.25" />
          </CollapsibleTrigger>
        </h2>
        {description && (
          <p className="text-pretty text-muted-foreground text-note leading-4.25">{description}</p>
        )}
      </div>
      {action}
    </header>
    <CollapsibleContent>
      <div className="flex flex-col">{children}</div>
    </CollapsibleContent>
  </Collapsible>
);
