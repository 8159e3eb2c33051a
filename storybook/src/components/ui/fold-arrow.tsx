import { ChevronDown } from 'lucide-react';
import { cn } from '#storybook/src/lib/cn.ts';

/** In a button that folds something out: it points down while that is open, else the way people read. */
export const FoldArrow = ({ className }: { readonly className?: string }) => (
  <ChevronDown
    aria-hidden="true"
    className={cn(
      'size-3.5 shrink-0 -rotate-90 text-muted-foreground transition-[rotate] duration-move in-aria-expanded:rotate-0 motion-reduce:transition-none rtl:rotate-90 rtl:in-aria-expanded:rotate-0',
      className,
    )}
  />
);
