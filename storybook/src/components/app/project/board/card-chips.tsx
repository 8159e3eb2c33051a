/*
 * Draws the chips that tell what is going on with a card, and answers beforehand whether there
 * will be any. Both go by the same conditions, so a caller can leave out the wrapper and its
 * margin for a card without chips. A new kind of chip needs its condition in both.
 */
import {
  CircleHelp,
  FolderKanban,
  GitPullRequest,
  LoaderCircle,
  MessagesSquare,
} from 'lucide-react';
import type { CardLook } from '#storybook/src/components/app/project/board/card-look.ts';
import { projectChip } from '#storybook/src/components/app/project/looks.ts';

/**
 * One takes the singular: 1 gives `1 thread`, 3 gives `3 threads`.
 */
const counted = (count: number, one: string, many: string) =>
  count === 1 ? `1 ${one}` : `${count} ${many}`;

type CardChipsProps = {
  /**
   * `working` only swaps the icon on the threads chip, so it shows nothing while `threads` is 0.
   */
  readonly card: Pick<CardLook, 'questions' | 'threads' | 'working' | 'pulls' | 'project'>;
};

/** What is going on with a card. */
export const CardChips = ({
  card: { questions, threads, working, pulls, project },
}: CardChipsProps) => (
  <>
    {questions > 0 && (
      <span className={projectChip}>
        <CircleHelp aria-hidden="true" className="text-warning" />
        {questions === 1 ? 'Question for you' : `${questions} questions`}
      </span>
    )}
    {threads > 0 && (
      <span className={projectChip}>
        {working ? (
          <LoaderCircle
            aria-hidden="true"
            className="animate-spin text-primary motion-reduce:animate-none"
          />
        ) : (
          <MessagesSquare aria-hidden="true" />
        )}
        {counted(threads, 'thread', 'threads')}
      </span>
    )}
    {pulls > 0 && (
      <span className={projectChip}>
        <GitPullRequest aria-hidden="true" />
        {counted(pulls, 'PR', 'PRs')}
      </span>
    )}
    {project !== undefined && (
      <span title={project} className={projectChip}>
        <FolderKanban aria-hidden="true" />
        <span dir="auto" className="truncate">
          {project}
        </span>
      </span>
    )}
  </>
);

/**
 * Leaves out `working`, which adds no chip of its own.
 */
export const hasChips = ({ questions, threads, pulls, project }: CardChipsProps['card']) =>
  questions + threads + pulls > 0 || project !== undefined;
