/*
 * Lists the server's repositories in place and links one on a single press, with no confirming
 * step. The rows come from useGithub and pass through findRepositories with the search text; until
 * the phase is `ready` and there is at least one repository, the caller's fallback stands instead.
 * A press goes to `link`, which hands the row to onSelect through useRun and marks it with a
 * spinner. Presses made while the list shows as busy are ignored.
 */
import { type ReactNode, useState } from 'react';
import { repoName } from '#common/github-links.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useGithub } from '#storybook/src/components/app/github/github-connection.tsx';
import {
  findRepositories,
  PrivateMark,
} from '#storybook/src/components/app/github/repository-picker.tsx';
import { projectRow } from '#storybook/src/components/app/project/looks.ts';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { LongRows } from '#storybook/src/components/app/settings/long-rows.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';
import { cn } from '#storybook/src/lib/cn.ts';
import type { ProjectGithub, RepositoryRow } from '#storybook/src/lib/github/project-github.ts';

/** So many are read faster than a search is typed. */
const FEW = 5;

type RepositoryPickerInlineProps = {
  readonly github: ProjectGithub;
  /** Stands there until there is something to pick. */
  readonly fallback: ReactNode;
  /**
   * Its promise should last as long as the linking does, because the row's spinner stays until the
   * run around it has ended.
   */
  readonly onSelect: (repository: RepositoryRow) => Promise<unknown>;
};

/** Links a project with one press. */
export function RepositoryPickerInline({
  github,
  fallback,
  onSelect,
}: RepositoryPickerInlineProps) {
  const { phase, repositories, organization } = useGithub(github);
  const [search, setSearch] = useState('');
  // The id of the row being linked. `busy` tells only that a link is under way, and this tells
  // which row gets the spinner.
  const [pending, setPending] = useState<number>();
  const { busy, error, run } = useRun('Couldn’t link the repository. Try again.');
  // Stands after the hooks, since React needs the same hooks in the same order on each render. It
  // tests the full list and not the search result, so a search without a match shows its own
  // message and keeps the field, where the fallback would take both away.
  if (phase !== 'ready' || !repositories.length) return fallback;

  const found = findRepositories(repositories, search);
  async function link(row: RepositoryRow) {
    // The rows carry aria-disabled and not disabled, so they keep focus and still receive presses;
    // this check is what turns those away.
    if (busy) return;
    // Set before the wait so the spinner shows during it, and cleared afterwards without looking
    // at the result of `run`, so the row offers its link again after a failure.
    setPending(row.id);
    await run(() => onSelect(row));
    setPending(undefined);
  }
  // Five repositories show no search field and six do. The count is taken before filtering;
  // otherwise the field would vanish while typing, as soon as five or fewer rows matched.
  return (
    <div className="flex min-w-0 flex-col gap-2 ps-13 pe-4 pb-2">
      <div>
        <p className="font-medium">Link a repository</p>
        <p className="wrap-anywhere text-muted-foreground text-note">
          From {organization}, through this server’s GitHub connection.
        </p>
      </div>
      {repositories.length > FEW && (
        <SearchField
          label="Search repositories to link"
          placeholder="Search repositories…"
          value={search}
          onValueChange={setSearch}
          disabled={busy}
        />
      )}
      {found.length ? (
        <section
          aria-label="Repositories to link"
          className="-ms-13 -me-4 max-h-60 overflow-y-auto overscroll-contain"
        >
          <LongRows>
            {found.map((row) => (
              <button
                key={row.id}
                type="button"
                aria-label={`Link ${row.fullName}`}
                data-agent-confirm={`Lets the bots here work on ${row.fullName}`}
                aria-disabled={busy || undefined}
                onClick={() => void link(row)}
                className={cn(projectRow, 'ps-13 pe-4 text-note')}
              >
                <span className="min-w-0 flex-1 truncate">{repoName(row.fullName)}</span>
                {row.private && <PrivateMark />}
                {pending === row.id ? (
                  <Spinner />
                ) : (
                  <span className="text-muted-foreground text-note">Link</span>
                )}
              </button>
            ))}
          </LongRows>
        </section>
      ) : (
        <p role="status" className="text-muted-foreground text-note">
          No repositories match your search.
        </p>
      )}
      <FormError>{error}</FormError>
    </div>
  );
}
