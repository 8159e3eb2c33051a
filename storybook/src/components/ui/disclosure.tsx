import { ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type DisclosureProps = {
  readonly label: ReactNode;
  readonly className?: string;
  readonly onOpenChange?: (open: boolean) => void;
  readonly children?: ReactNode;
};

/** One row that folds out. */
export const Disclosure = ({ label, className, onOpenChange, children }: DisclosureProps) => (
  <Collapsible className={cn('min-w-0', className)} onOpenChange={(open) => onOpenChange?.(open)}>
    <CollapsibleTrigger className="group/disclosure flex min-h-8 w-full items-center gap-2 rounded-md px-2 text-start text-note transition-colors hover:bg-accent">
      <ChevronRight className="text-muted-foreground transition-[rotate] duration-move group-data-open/disclosure:rotate-90 motion-reduce:transition-none" />
      <span className="wrap-anywhere min-w-0 flex-1">{label}</span>
    </CollapsibleTrigger>
    <CollapsibleContent>
      <div className="wrap-anywhere mt-1 rounded-lg bg-muted px-3 py-2.5 text-note">{children}</div>
    </CollapsibleContent>
  </Collapsible>
);
