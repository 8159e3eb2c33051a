/** What rows, chips and cards of a project's pages have in common. */
import type { CSSProperties } from 'react';

export const projectList = 'flex flex-col gap-px px-0.5';

export const projectRow =
  'flex min-h-9 w-full items-center gap-2.5 rounded-md px-2.5 text-start transition-colors hover:bg-accent focus-visible:outline-2 focus-visible:outline-ring focus-visible:-outline-offset-2';

export const projectRowMeta = 'shrink-0 text-caption text-muted-foreground tabular-nums';

/** Room for the longest name of a ticket in the list, so that what follows stands in one column. */
export const refColumn =
  'after:invisible after:block after:h-0 after:overflow-hidden after:content-[var(--longest-ref)]';

/** The style of a list whose rows have that column. */
export function refColumnStyle(rows: readonly { readonly ref: string }[]) {
  const longest = rows.reduce((most, { ref }) => (ref.length > most.length ? ref : most), '');
  return { '--longest-ref': JSON.stringify(longest) } as CSSProperties;
}

export const projectRowIcon = 'size-4 shrink-0 text-muted-foreground';

export const projectChip =
  'inline-flex h-5 max-w-44 shrink-0 items-center gap-1.25 truncate rounded-full inset-ring inset-ring-border ps-1.5 pe-2 text-caption text-muted-foreground [&_svg]:size-3 [&_svg]:shrink-0';
