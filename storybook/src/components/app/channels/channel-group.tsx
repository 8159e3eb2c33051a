/*
 * Shows a labelled section whose heading is a button for folding it. The folded state belongs to
 * the parent: a press only asks for the opposite, and the children are rendered either way, so
 * they have to hide themselves.
 */
import { type ReactNode, useId } from 'react';
import { WithMenu } from '#storybook/src/components/app/with-menu.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type ChannelGroupProps = {
  label: string;
  folded: boolean;
  /**
   * Gets the wanted state, not the present one.
   */
  onFold: (folded: boolean) => void;
  /** Beside its heading. */
  action?: ReactNode;
  /**
   * Wraps the heading row alone, not the channels below it.
   */
  menu?: ReactNode;
  /** The heading is what the group is dragged by. */
  onGrab?: (press: React.PointerEvent) => void;
  children: ReactNode;
};

/** Channels under a heading that folds them away. Some rows may stay: that is up to the rows. */
export function ChannelGroup({
  label,
  folded,
  onFold,
  action,
  menu,
  onGrab,
  children,
}: ChannelGroupProps) {
  // Ties the button to the element it controls, which stays in the page while folded. Being unique
  // for each group, it lets several stand on one page.
  const id = useId();
  return (
    <section aria-label={label} className="mt-3.5 first:mt-0">
      <WithMenu menu={menu}>
        <div
          onPointerDown={onGrab}
          className={cn('flex items-center pe-0.75', onGrab && 'touch-none')}
        >
          <h3 className="flex min-w-0 flex-1">
            <button
              type="button"
              aria-expanded={!folded}
              aria-controls={id}
              onClick={() => onFold(!folded)}
              className="flex h-6.5 min-w-0 flex-1 items-center gap-3.25 rounded-md ps-2.5 font-medium text-caption text-muted-foreground transition-colors hover:text-foreground"
            >
              <FoldArrow className="size-3 text-current" />
              <span dir="auto" className="truncate">
                {label}
              </span>
            </button>
          </h3>
          {action}
        </div>
      </WithMenu>
      <div id={id}>{children}</div>
    </section>
  );
}
