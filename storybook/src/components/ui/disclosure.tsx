/*
 * Builds a single row that folds its content out below it. The whole row is the trigger, and the
 * arrow turns by the trigger's `aria-expanded`, so no state is kept here. The caller hears of each
 * change but has no prop to open or close it.
 */
import type { ReactNode } from 'react';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type DisclosureProps = {
  readonly label: ReactNode;
  readonly className?: string;
  /**
   * Gets the new state alone; anything else the collapsible reports is dropped.
   */
  readonly onOpenChange?: (open: boolean) => void;
  readonly children?: ReactNode;
};

/** One row that folds out. */
export const Disclosure = ({ label, className, onOpenChange, children }: DisclosureProps) => (
  <Collapsible className={cn('min-w-0', className)} onOpenChange={(open) => onOpenChange?.(open)}>
    <CollapsibleTrigger className="flex min-h-8 w-full items-center gap-2 rounded-md px-2 text-start text-note transition-colors hover:bg-accent">
      <FoldArrow className="size-4" />
      <span className="wrap-anywhere min-w-0 flex-1">{label}</span>
    </CollapsibleTrigger>
    <CollapsibleContent>
      <div className="wrap-anywhere mt-1 rounded-lg bg-muted px-3 py-2.5 text-note">{children}</div>
    </CollapsibleContent>
  </Collapsible>
);
