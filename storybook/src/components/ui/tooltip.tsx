/*
 * Tooltips in the app's looks, made of the kit's parts. The content wraps whatever it is given
 * together with an arrow, and the defaults for delay and placement stand before the caller's
 * props, which can therefore change them.
 */
import type { ComponentProps, ReactNode } from 'react';
import { withClasses } from '#storybook/src/lib/styled.tsx';
import { useShortcutHint } from '#weftkit/bindings/shortcuts.ts';
import {
  TooltipContent as KitContent,
  Tooltip as KitTooltip,
  TooltipArrow,
} from '#weftkit/bindings/tooltip.tsx';

export { TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';

/**
 * Hands back its children and holds nothing: each tooltip sets its own delay.
 */
export const TooltipProvider = ({ children }: { children?: ReactNode }) => children;

/** Opens at once: people look for what a button does, and shouldn't have to wait for it. */
export const Tooltip = (props: ComponentProps<typeof KitTooltip>) => (
  <KitTooltip delay={0} {...props} />
);

/**
 * A small square turned by 45 degrees, pushed over the edge that faces the trigger: a tooltip on
 * top has it at its bottom.
 */
const ARROW =
  'size-2 rotate-45 rounded-[1px] bg-foreground data-[side=bottom]:-top-0.75 data-[side=left]:-right-0.75 data-[side=right]:-left-0.75 data-[side=top]:-bottom-0.75';

/**
 * Children may be a function of the tooltip's state. It is called in here, because the kit is
 * given a function of our own that adds the arrow.
 */
export function TooltipContent({
  className,
  children,
  ...props
}: ComponentProps<typeof KitContent>) {
  return (
    <KitContent
      side="top"
      align="center"
      sideOffset={0}
      {...props}
      className={withClasses(
        'flex w-fit max-w-80 items-center gap-2 text-pretty rounded-row bg-foreground px-2.25 py-1.25 font-medium text-background text-caption transition-opacity data-ending-style:opacity-0 data-starting-style:opacity-0 data-instant:transition-none',
        className,
      )}
    >
      {(state) => (
        <>
          {typeof children === 'function' ? children(state) : children}
          <TooltipArrow className={ARROW} />
        </>
      )}
    </KitContent>
  );
}

/** The control itself carries the same keys in `aria-keyshortcuts`. */
export const TooltipShortcut = ({ keys }: { keys: string }) => (
  // biome-ignore lint/a11y/noAriaHiddenOnFocusable: it takes no focus
  <kbd data-slot="tooltip-shortcut" aria-hidden="true" className="font-sans opacity-70">
    {useShortcutHint(keys).text}
  </kbd>
);
