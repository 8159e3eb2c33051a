/** Stands behind the last word of a text that a bot is still writing. */
export const StreamingCaret = () => (
  <span
    aria-hidden="true"
    className="ms-0.5 inline-block h-4 w-1.5 translate-y-0.5 animate-caret rounded-[1px] bg-primary motion-reduce:animate-none"
  />
);
