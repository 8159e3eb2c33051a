/** What rows, chips and cards of a project's pages have in common. */

export const projectList = 'flex flex-col gap-px px-0.5';

export const projectRow =
  'flex min-h-9 w-full items-center gap-2.5 rounded-md px-2.5 text-start transition-colors hover:bg-accent focus-visible:outline-2 focus-visible:outline-ring focus-visible:-outline-offset-2';

export const projectRowMeta = 'shrink-0 text-caption text-muted-foreground tabular-nums';

export const projectRowIcon = 'size-4 shrink-0 text-muted-foreground';

export const projectChip =
  'inline-flex h-5 max-w-44 shrink-0 items-center gap-1.25 truncate rounded-full inset-ring inset-ring-border ps-1.5 pe-2 text-caption text-muted-foreground [&_svg]:size-3 [&_svg]:shrink-0';
