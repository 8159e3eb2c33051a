/**
 * How the elements of rendered markdown look, for the element that holds them.
 *
 * Text is as wide as it reads well; code and tables are as wide as what they hold. All distances go by
 * the size of the text around: a heading's own, which is larger, has to be counted back.
 */
export const typography = [
  '[&>*:not(:last-child)]:mb-[0.75em]',
  '[&_:is(p,ul,ol,blockquote,h1,h3,h4,h5,h6)]:w-fit [&_:is(p,ul,ol,blockquote,h1,h2,h3,h4,h5,h6)]:max-w-[min(100%,var(--measure))]',
  '[&_:is(strong,th)]:font-semibold',
  '[&_:is(h1,h2,h3,h4,h5,h6)]:text-balance [&_:is(h1,h2,h3,h4,h5,h6)]:font-semibold [&_:is(h1,h2,h3,h4,h5,h6)]:leading-[1.35]',
  '[&_h1]:text-[1.5em] [&>h1:not(:first-child)]:mt-[0.833em] [&>h1:not(:last-child)]:mb-[0.5em]',
  '[&_h2]:border-b [&_h2]:pb-1 [&_h2]:text-[1.25em] [&>h2:not(:first-child)]:mt-[1em] [&>h2:not(:last-child)]:mb-[0.6em]',
  '[&_h3]:text-[1.125em] [&>h3:not(:first-child)]:mt-[1.111em] [&>h3:not(:last-child)]:mb-[0.667em]',
  '[&>:is(h4,h5,h6):not(:first-child)]:mt-[1.25em]',
  '[&_[data-subtext]]:text-muted-foreground [&_[data-subtext]]:text-note',
  '[&_a:not([data-slot])]:underline [&_a:not([data-slot])]:underline-offset-3',
  '[&_:is(ul,ol)]:ps-6 [&_ol]:list-decimal [&_ul]:list-disc [&_li+li]:mt-0.5 [&_li]:marker:text-muted-foreground [&_li>*:not(:first-child)]:mt-1',
  '[&_.task-list-item]:-ms-6 [&_.task-list-item]:list-none [&_.task-list-item]:ps-7 [&_.task-list-item:has(>:checked,>p>:checked)]:text-muted-foreground [&_.task-list-item_input]:task-box [&_.task-list-item_input]:-ms-7 [&_.task-list-item_input]:me-1.5',
  '[&_blockquote]:border-edge [&_blockquote]:border-s-2 [&_blockquote]:ps-3 [&_blockquote]:text-muted-foreground [&_blockquote]:italic [&_blockquote>*:not(:first-child)]:mt-2',
  '[&_:not(pre)>code]:rounded-xs [&_:not(pre)>code]:bg-muted [&_:not(pre)>code]:px-1.25 [&_:not(pre)>code]:py-0.5 [&_code]:font-mono [&_code]:text-note',
  '[&_hr]:my-3 [&_hr]:border-border',
  '[&_:is(th,td)]:border [&_:is(th,td)]:px-2.5 [&_:is(th,td)]:py-1 [&_:is(th,td)]:text-start [&_:is(th,td)]:align-top [&_th]:bg-muted [&_tbody_tr:nth-child(even)]:bg-accent-faint',
  '[&_[align=center]]:text-center [&_[align=right]]:text-end',
  '[&_img:not([data-emoji])]:max-h-80 [&_img:not([data-emoji])]:max-w-full [&_img:not([data-emoji])]:rounded-lg',
].join(' ');
