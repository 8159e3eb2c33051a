/** What floats over the page: it comes a little from where it was called, and fades when it goes. */
import { cn } from '#storybook/src/lib/cn.ts';
import type { Presentation } from '#weftkit/core/foundation/popups/popup/popup-types.ts';

const FADE =
  'transition-[opacity,scale] duration-move data-ending-style:opacity-0 data-starting-style:opacity-0 data-ending-style:duration-quick';

export const FLOAT = `origin-(--transform-origin) rounded-xl bg-popover font-normal text-foreground tracking-normal whitespace-normal shadow-float outline-hidden ${FADE} motion-safe:data-ending-style:scale-98 motion-safe:data-starting-style:scale-96`;

/** Comes from the side at which it opens. */
export const SLIDE =
  'transition-[opacity,scale,translate] motion-safe:data-[side=bottom]:data-starting-style:-translate-y-1 motion-safe:data-[side=left]:data-starting-style:translate-x-1 motion-safe:data-[side=right]:data-starting-style:-translate-x-1 motion-safe:data-[side=top]:data-starting-style:translate-y-1';

export const BACKDROP = `fixed inset-0 h-full w-full bg-scrim ${FADE}`;

/** A dialog in the middle of the window, or of what a keyboard on the screen leaves of it. */
export const DIALOG = `text-body fixed inset-0 bottom-[var(--keyboard-inset,0px)] m-auto h-fit max-h-[calc(var(--visual-viewport-height,100dvh)-2rem)] w-[calc(100vw-2rem)] overflow-y-auto rounded-2xl bg-popover text-foreground shadow-dialog outline-hidden data-ending-style:pointer-events-none ${FADE} motion-safe:data-ending-style:scale-98 motion-safe:data-starting-style:scale-97`;

/**
 * Comes up from the lower edge, as wide as the window, with rows that a finger meets. The kit moves it, so
 * nothing here may. Its shade reaches far below: nothing shows through where it's pulled up.
 */
export const SHEET =
  'relative w-full min-w-full max-h-[calc(var(--visual-viewport-height,100dvh)-3rem)] overflow-y-auto rounded-t-2xl bg-popover font-normal text-body text-foreground tracking-normal whitespace-normal shadow-drawer outline-hidden [--menu-row:2.75rem] [--sheet-backdrop:var(--scrim)] motion-reduce:[--sheet-motion:none]';

type Given = string | ((state: never) => string | undefined) | undefined;

/** The classes of a popup that may also be shown as a bottom sheet, and those that its caller adds. */
export const popupClasses =
  (floating: string, sheet: string, given: Given) =>
  (state: { readonly presentation: Presentation }) =>
    cn(
      state.presentation === 'sheet' ? `${SHEET} ${sheet}` : floating,
      typeof given === 'function' ? given(state as never) : given,
    );
