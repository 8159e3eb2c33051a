/*
 * Gives each known ticket status its icon, and any other status a plain circle. The elements are
 * made once, when the module loads, and shared by every caller.
 */
import { Ban, Circle, CircleCheck, CircleDashed, CircleDot } from 'lucide-react';
import type { ReactNode } from 'react';

/**
 * Keyed by the raw status. The icons are hidden from screen readers, so whoever shows one has to
 * tell the status in words as well.
 */
const MARKS = new Map<string, ReactNode>([
  [
    'done',
    <CircleCheck
      key="done"
      aria-hidden="true"
      className="size-4 shrink-0 fill-primary text-primary [&>path]:stroke-primary-foreground"
    />,
  ],
  [
    'in_progress',
    <CircleDot
      key="in_progress"
      aria-hidden="true"
      className="size-4 shrink-0 text-idle [&>[r='1']]:fill-current [&>[r='1']]:stroke-none [&>[r='1']]:[r:4px]"
    />,
  ],
  [
    'blocked',
    <Ban key="blocked" aria-hidden="true" className="size-4 shrink-0 text-destructive" />,
  ],
  [
    'open',
    <CircleDashed
      key="open"
      aria-hidden="true"
      className="size-4 shrink-0 text-muted-foreground"
    />,
  ],
]);

/**
 * Stands in for a status without an entry above, such as "parked".
 */
const OTHER = <Circle aria-hidden="true" className="size-4 shrink-0 text-muted-foreground" />;

/** The icon of a ticket's status. */
export const statusMark = (status: string): ReactNode => MARKS.get(status) ?? OTHER;
