/*
 * Folds a list under a labelled trigger and shows one of four things inside: a problem, a loading
 * line, an empty line or the drawn items. CardDisclosure does the folding and calls onOpen on
 * opening but not on closing. It passes the same function to Items as onRetry, so another try is
 * the same call as a fresh opening.
 */
import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';

type CardDisclosureProps<Item> = {
  readonly label: string;
  /** Nothing while they are being loaded. */
  readonly items: readonly Item[] | undefined;
  /** Why they couldn't be loaded. */
  readonly problem?: string | undefined;
  /** What it says where there are none. */
  readonly empty: string;
  /** Called each time it opens, and for another try. */
  readonly onOpen?: (() => void) | undefined;
  /**
   * Called only with at least one item, so it needs no empty case of its own.
   */
  readonly children: (items: readonly Item[]) => ReactNode;
};

/** A folded list at the foot of a bot's card. */
export const CardDisclosure = <Item,>({ label, onOpen, ...list }: CardDisclosureProps<Item>) => (
  <Collapsible onOpenChange={(open) => open && onOpen?.()} className="min-w-0 text-note">
    <CollapsibleTrigger className="-ms-0.5 flex min-h-6 max-w-full items-center gap-1.5 rounded-xs font-medium">
      <FoldArrow className="size-3.25" />
      {label}
    </CollapsibleTrigger>
    <CollapsibleContent>
      <div className="pt-1">
        <Items {...list} onRetry={onOpen} />
      </div>
    </CollapsibleContent>
  </Collapsible>
);

type ItemsProps<Item> = Omit<CardDisclosureProps<Item>, 'label' | 'onOpen'> & {
  readonly onRetry: (() => void) | undefined;
};

/**
 * The problem has to come first: a failed load can leave items undefined, which would otherwise
 * look like loading without end. It also hides items that are already there.
 */
function Items<Item>({ items, problem, empty, onRetry, children }: ItemsProps<Item>) {
  if (problem) {
    return (
      <p role="status" className="flex items-center gap-2 text-muted-foreground">
        <span className="min-w-0 flex-1">{problem}</span>
        {onRetry && (
          <Button variant="outline" size="xs" onClick={() => onRetry()}>
            Try again
          </Button>
        )}
      </p>
    );
  }
  // An empty array is truthy, so it passes this check and reaches the empty line below.
  if (!items) {
    return (
      <p className="flex items-center gap-2 text-muted-foreground">
        <QuietSpinner className="size-3.5" />
        Loading
      </p>
    );
  }
  return items.length ? children(items) : <p className="text-muted-foreground">{empty}</p>;
}
