/*
 * Renders one list item whose trigger shows a folder's name and count, and which unfolds to a
 * nested list of whatever it is given. It keeps no state of its own; folding is left to
 * `Collapsible`.
 */
import { Folder } from 'lucide-react';
import type { ReactNode } from 'react';
import { projectRowIcon, projectRowMeta } from '#storybook/src/components/app/project/looks.ts';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';

type ProjectFileFolderProps = {
  readonly name: string;
  /**
   * Shown as given and not counted from `children`, so the caller keeps the two in step.
   */
  readonly count: number;
  /**
   * These land directly in a `<ul>`, so they should be list items, as `ProjectFileRow` renders.
   */
  readonly children: ReactNode;
};

/** The files of one thread, folded at first. */
export const ProjectFileFolder = ({ name, count, children }: ProjectFileFolderProps) => (
  <Collapsible render={<li />}>
    <CollapsibleTrigger className="flex min-h-9 w-full items-center gap-5 rounded-md ps-4 pe-3 text-start text-note transition-colors hover:bg-accent focus-visible:-outline-offset-2">
      <Folder aria-hidden="true" className={projectRowIcon} />
      <span className="flex min-w-0 flex-1 items-baseline gap-2.5">
        <span dir="auto" className="truncate">
          {name}
        </span>
        <span className={projectRowMeta}>{count}</span>
      </span>
      <FoldArrow />
    </CollapsibleTrigger>
    <CollapsibleContent>
      <ul>{children}</ul>
    </CollapsibleContent>
  </Collapsible>
);
