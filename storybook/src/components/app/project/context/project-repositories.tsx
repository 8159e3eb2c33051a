/*
 * Shows which GitHub repositories a project has: the primary one in a block of its own, then the
 * additional ones. Removing an additional repository and unlinking the primary one both go through
 * `remove`, so they share one `busy` state and one error line. Choosing and adding are left to the
 * parent's callbacks. Without a primary repository, an empty state or the parent's picker takes
 * its place. The repository that comes from the server is listed without a remove button.
 */
import { ExternalLink, FolderGit2, Plus, X } from 'lucide-react';
import { type ReactNode, use, useState } from 'react';
import type { Project } from '#backend/records/project.ts';
import { GITHUB } from '#common/github-links.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { GithubLink } from '#storybook/src/components/app/github/github-link.tsx';
import { Private } from '#storybook/src/components/app/github/repository-picker.tsx';
import {
  projectRow,
  projectRowIcon,
  projectRowMeta,
} from '#storybook/src/components/app/project/looks.ts';
import { ProjectEmpty } from '#storybook/src/components/app/project/project-empty.tsx';
import { QuestionBox } from '#storybook/src/components/app/question-box.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button, buttonVariants } from '#storybook/src/components/ui/button.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import { GithubPagesContext } from '#storybook/src/lib/github/pages.ts';

type ProjectRepositoriesProps = Pick<Project, 'repository' | 'repos' | 'serverRepo'> & {
  /**
   * Enough by itself to remove and unlink. The buttons for linking and changing also need
   * `onChoose`, the one for adding also needs `onAdd`.
   */
  readonly canEdit: boolean;
  readonly onChoose?: (() => void) | undefined;
  readonly onAdd?: (() => void) | undefined;
  /** Takes the full name. */
  readonly onRemove: (fullName: string) => Promise<unknown>;
  /** Offers those that could be linked, or what it is given where there are none. */
  readonly picker?: ((empty: ReactNode) => ReactNode) | undefined;
};

/**
 * GitHub names ignore case, so 'Team/App' and 'team/app' are the same repository. The default lets
 * callers pass a name that may be undefined.
 */
const isSame = (one: string, other = '') => one.toLowerCase() === other.toLowerCase();

export function ProjectRepositories(props: ProjectRepositoriesProps) {
  const { repository, repos, serverRepo, canEdit, onChoose, onAdd, onRemove } = props;
  // Names the repository whose removal is under way, so that only its own controls show as pending
  // while `busy` disables the others too.
  const [removing, setRemoving] = useState('');
  const { busy, error, run } = useRun('Couldn’t save. Try again.');
  // `repos` may hold the primary repository too, which already has its own block. With 'Team/App'
  // as primary, 'team/app' and 'team/docs' leave only 'team/docs'; with no primary, both stay.
  const others = repos.filter((name) => !isSame(name, repository?.full_name));

  // Tells whether it went through, which the question box gets as the result of its confirm. The
  // small remove buttons ignore it and leave a failure to the error line.
  async function remove(fullName: string): Promise<boolean> {
    // One removal at a time: a second would overwrite `removing` while the first is still running.
    if (busy) return false;
    setRemoving(fullName);
    const isDone = await run(() => onRemove(fullName));
    // Comes after either result, so a failed removal doesn't stay marked as pending.
    setRemoving('');
    return isDone;
  }

  return (
    <>
      {repository ? (
        <Linked
          key={repository.full_name}
          repository={repository}
          busy={busy}
          unlinking={removing === repository.full_name}
          onChange={canEdit ? onChoose : undefined}
          onUnlink={canEdit ? () => remove(repository.full_name) : undefined}
        />
      ) : (
        <Unlinked {...props} busy={busy} />
      )}
      {others.length > 0 && (
        <ul aria-label="Additional repositories">
          {others.map((name) => (
            <li
              key={name}
              className="group/repo flex min-h-9 items-center gap-5 ps-4 pe-2 text-note"
            >
              <FolderGit2 aria-hidden="true" className={projectRowIcon} />
              <GithubLink
                href={`${GITHUB}/${name}`}
                aria-label={`Open ${name} on GitHub`}
                className="min-w-0 flex-1 truncate rounded-xs"
              >
                {name}
              </GithubLink>
              {isSame(name, serverRepo) ? (
                <span className={`${projectRowMeta} max-w-1/2 truncate`}>From server</span>
              ) : (
                canEdit && (
                  <Button
                    variant="ghost"
                    size="icon-sm"
                    label={`Remove ${name}`}
                    disabled={busy}
                    data-pending={removing === name ? '' : undefined}
                    data-agent-confirm={`Removes ${name} from this project`}
                    onClick={() => void remove(name)}
                    className="pointer-fine:not-group-hover/repo:not-focus-visible:opacity-0"
                  >
                    <X />
                  </Button>
                )
              )}
            </li>
          ))}
        </ul>
      )}
      {canEdit && onAdd && (
        <button
          type="button"
          disabled={busy}
          onClick={onAdd}
          className={cn(projectRow, 'gap-5 ps-4 text-note')}
        >
          <Plus aria-hidden="true" className={projectRowIcon} />
          <span className="min-w-0 flex-1 truncate">Add repository</span>
          <span className="@max-[28rem]/context:hidden min-w-0 truncate text-caption text-muted-foreground">
            From this server’s GitHub connection
          </span>
        </button>
      )}
      {repository && !onChoose && (
        <p className="ps-13 pe-4 pb-2 text-muted-foreground text-note">
          A server owner or administrator can link or change the GitHub repository.
        </p>
      )}
      {error && (
        <div className="ps-13 pe-4 pb-2">
          <FormError>{error}</FormError>
        </div>
      )}
    </>
  );
}

/**
 * Takes the place of the primary block. `onChoose` decides the wording: with it the text points to
 * the server's GitHub connection, without it to an owner or administrator. The button needs
 * `canEdit` as well, so a viewer may get the first text and no button.
 */
function Unlinked({
  canEdit,
  onChoose,
  picker,
  busy,
}: ProjectRepositoriesProps & { busy: boolean }) {
  const empty = (
    <ProjectEmpty
      title="No repository linked"
      description={
        onChoose
          ? 'Link one from this server’s GitHub connection.'
          : 'A server owner or administrator can link the GitHub repository.'
      }
      action={
        canEdit &&
        onChoose && (
          <Button variant="outline" size="sm" disabled={busy} onClick={onChoose}>
            Link repository
          </Button>
        )
      }
      className="mx-1 mb-1"
    />
  );
  // The picker gets the empty state as its fallback, for when it has nothing to offer. Those who
  // can't edit see the empty state directly, even when a picker is passed.
  return canEdit && picker ? picker(empty) : empty;
}

type LinkedProps = {
  readonly repository: NonNullable<Project['repository']>;
  readonly busy: boolean;
  /**
   * Narrower than `busy`, which is also true while an additional repository is being removed. Only
   * this one turns the question's label into 'Unlinking…'.
   */
  readonly unlinking: boolean;
  readonly onChange: (() => void) | undefined;
  /**
   * Missing for those who can't edit, which hides both the button and the question.
   */
  readonly onUnlink: (() => Promise<boolean>) | undefined;
};

/**
 * Shows the primary repository and asks before unlinking it. One whose `current` is false keeps
 * its row and its actions, with a warning in place of the linked line, so it can still be changed
 * or unlinked.
 */
function Linked({ repository, busy, unlinking, onChange, onUnlink }: LinkedProps) {
  const { full_name, current } = repository;
  // Undefined until first asked, true while the question is open, false once it has closed. The
  // Unlink button is taken away while asking and mounted again afterwards, so its autofocus works
  // then, and the undefined start keeps it from taking focus when the block first appears. The
  // parent keys this component by full name, so a question about one repository doesn't carry over
  // to the next.
  const [asking, setAsking] = useState<boolean>();
  // Decides only whether the link out to GitHub is shown; the name in this block is plain text.
  const hasPage = use(GithubPagesContext);
  return (
    <>
      <div className="flex flex-wrap items-center gap-x-5 gap-y-1 py-1.5 ps-4 pe-1.5 text-note">
        <FolderGit2 aria-hidden="true" className={projectRowIcon} />
        <div className="min-w-44 flex-1">
          <p className="flex flex-wrap items-center gap-2">
            <span className="wrap-anywhere font-medium">{full_name}</span>
            <Badge variant="secondary">Primary</Badge>
          </p>
          <p className="flex flex-wrap items-center gap-x-2 text-caption">
            <span
              className={cn(
                'wrap-anywhere flex min-w-0 items-baseline gap-1.5 before:size-1.5 before:shrink-0 before:-translate-y-px before:rounded-full before:bg-current',
                current ? 'text-success' : 'text-warning',
              )}
            >
              {current
                ? 'Linked through this server’s GitHub connection'
                : 'Connection needs attention · access is not verified'}
            </span>
            {repository.private && (
              <span className="flex min-w-0 text-muted-foreground">
                <Private />
              </span>
            )}
          </p>
        </div>
        <div className="ms-auto flex min-w-0 max-w-full flex-wrap items-center justify-end">
          {onChange && (
            <Button
              variant="ghost"
              size="sm"
              aria-label="Change repository"
              disabled={busy}
              onClick={onChange}
              className="text-muted-foreground"
            >
              Change
            </Button>
          )}
          {onUnlink && !asking && (
            <Button
              variant="ghost"
              size="sm"
              // Back from the question.
              autoFocus={asking === false}
              disabled={busy}
              onClick={() => setAsking(true)}
              className="text-muted-foreground"
            >
              Unlink…
            </Button>
          )}
          {hasPage && (
            <a
              href={`${GITHUB}/${full_name}`}
              target="_blank"
              rel="noopener noreferrer"
              aria-label={`Open ${full_name} on GitHub`}
              title={`Open ${full_name} on GitHub`}
              className={buttonVariants({ variant: 'ghost', size: 'icon-sm' })}
            >
              <ExternalLink />
            </a>
          )}
        </div>
      </div>
      {asking && onUnlink && (
        <QuestionBox
          action={unlinking ? 'Unlinking…' : 'Unlink repository'}
          agentConfirm={`Unlinks ${full_name} from this project`}
          keep="Cancel"
          busy={busy}
          onConfirm={onUnlink}
          onClose={() => setAsking(false)}
          className="mx-1 mb-1 gap-2.5"
        >
          Unlink {full_name}? This keeps the GitHub repository and the project. Other projects are
          unchanged.
        </QuestionBox>
      )}
    </>
  );
}
