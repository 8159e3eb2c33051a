/*
 * Renders one column of a board: a labelled section with a heading above whatever cards it is
 * given.
 */
import type { ReactNode } from 'react';
import { projectRowMeta } from '#storybook/src/components/app/project/looks.ts';

type ProjectBoardColumnProps = {
  readonly label: string;
  readonly icon?: ReactNode;
  /**
   * Shown as given, so it may differ from the number of children.
   */
  readonly count: number;
  /**
   * Replaces `label` as the section's accessible name only; the heading still shows `label`.
   */
  readonly 'aria-label'?: string;
  readonly children?: ReactNode;
};

export const ProjectBoardColumn = ({
  label,
  icon,
  count,
  'aria-label': name = label,
  children,
}: ProjectBoardColumnProps) => (
  <section aria-label={name} className="flex w-72 shrink-0 flex-col rounded-xl bg-well p-2">
    <h2 className="mb-1 flex h-7 shrink-0 items-center gap-2 px-1.5 font-medium text-note">
      {icon}
      <span className="min-w-0 truncate">{label}</span>
      <span className={projectRowMeta}>{count}</span>
    </h2>
    {children}
  </section>
);
