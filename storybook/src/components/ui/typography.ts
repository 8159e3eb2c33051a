/**
 * How the elements of rendered markdown look, for the element that holds them.
 *
 * Text is as wide as it reads well; code and tables are as wide as what they hold.
 */
export const typography = [
  '[&>*:not(:last-child)]:mb-2',
  '[&_:is(p,ul,ol,blockquote,h1,h2,h3,h4,h5,h6)]:w-fit [&_:is(p,ul,ol,blockquote,h1,h2,h3,h4,h5,h6)]:max-w-[min(100%,var(--measure))]',
  '[&_:is(strong,th)]:font-semibold',
  '[&_:is(h1,h2,h3,h4,h5,h6)]:text-balance [&_:is(h1,h2,h3,h4,h5,h6)]:font-semibold',
  '[&_h1]:text-heading [&_h2]:text-subject [&_h3]:text-title',
  '[&_[data-subtext]]:text-muted-foreground [&_[data-subtext]]:text-note',
  '[&_:is(ul,ol)]:ps-6 [&_ol]:list-decimal [&_ul]:list-disc [&_li+li]:mt-0.5 [&_li]:marker:text-muted-foreground [&_li>*+*]:mt-1',
  '[&_.task-list-item]:-ms-5.5 [&_.task-list-item]:list-none [&_.task-list-item_input]:me-1.5 [&_.task-list-item_input]:accent-primary',
  '[&_blockquote]:border-edge [&_blockquote]:border-s-2 [&_blockquote]:ps-3 [&_blockquote]:text-muted-foreground [&_blockquote>*+*]:mt-2',
  '[&_:not(pre)>code]:rounded-xs [&_:not(pre)>code]:bg-muted [&_:not(pre)>code]:px-1.25 [&_:not(pre)>code]:py-0.5 [&_code]:font-mono [&_code]:text-note',
  '[&_hr]:my-3 [&_hr]:border-border',
  '[&_:is(th,td)]:border [&_:is(th,td)]:px-2.5 [&_:is(th,td)]:py-1 [&_:is(th,td)]:text-start [&_:is(th,td)]:align-top [&_th]:bg-muted',
  '[&_[align=center]]:text-center [&_[align=right]]:text-end',
  '[&_img:not([data-emoji])]:max-h-80 [&_img:not([data-emoji])]:max-w-full [&_img:not([data-emoji])]:rounded-lg',
].join(' ');
