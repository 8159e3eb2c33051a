import { FileText } from 'lucide-react';
import { projectRowIcon } from '#storybook/src/components/app/project/looks.ts';
import { Progress } from '#storybook/src/components/ui/progress.tsx';

/** `progress` goes from 0 to 1. */
export type AddingFile = { id: number; name: string; progress: number };

/** Files on their way into the library. */
export const ProjectFilesAdding = ({ files }: { files: readonly AddingFile[] }) =>
  files.length > 0 && (
    <ul aria-label="Adding files">
      {files.map(({ id, name, progress }) => (
        <li
          key={id}
          className="flex min-h-9 items-center gap-5 px-4 text-muted-foreground text-note"
        >
          <FileText aria-hidden="true" className={projectRowIcon} />
          <span dir="auto" className="min-w-0 flex-1 truncate">
            {name}
          </span>
          <Progress
            aria-label={`Adding ${name}`}
            value={progress * 100}
            className="w-24 shrink-0"
          />
        </li>
      ))}
    </ul>
  );
