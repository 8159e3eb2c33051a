/** Its line is higher than itself: capitals stand in the upper half of theirs. */
export const AiBadge = () => (
  <span className="h-3.5 shrink-0 rounded-[4px] bg-mention px-1 font-semibold text-mention-foreground text-tiny leading-3.75 tracking-wide">
    AI
  </span>
);
