/** What floats over the page: it comes a little from where it was called, and fades when it goes. */

const FADE =
  'transition-[opacity,scale] duration-move data-ending-style:opacity-0 data-starting-style:opacity-0 data-ending-style:duration-quick';

export const FLOAT = `origin-(--transform-origin) rounded-xl bg-popover font-normal text-foreground tracking-normal whitespace-normal shadow-float outline-hidden ${FADE} motion-safe:data-ending-style:scale-98 motion-safe:data-starting-style:scale-96`;

/** Comes from the side at which it opens. */
export const SLIDE =
  'transition-[opacity,scale,translate] motion-safe:data-[side=bottom]:data-starting-style:-translate-y-1 motion-safe:data-[side=left]:data-starting-style:translate-x-1 motion-safe:data-[side=right]:data-starting-style:-translate-x-1 motion-safe:data-[side=top]:data-starting-style:translate-y-1';

export const BACKDROP = `fixed inset-0 h-full w-full bg-scrim ${FADE}`;

/** A dialog in the middle of the window. */
export const DIALOG = `fixed inset-0 m-auto h-fit max-h-[calc(100dvh-2rem)] w-[calc(100vw-2rem)] overflow-y-auto rounded-2xl bg-popover text-foreground shadow-dialog outline-hidden data-ending-style:pointer-events-none ${FADE} motion-safe:data-ending-style:scale-98 motion-safe:data-starting-style:scale-97`;
