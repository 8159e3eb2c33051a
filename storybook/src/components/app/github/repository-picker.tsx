/** Where somebody picks one of the repositories that a server reaches. */

import { ArrowRight, Check, FolderGit2, GitBranch, Lock } from 'lucide-react';
import { memo, type ReactNode, useMemo, useState } from 'react';
import { repoName } from '#common/github-links.ts';
import {
  GitHubConnectionState,
  useGithub,
} from '#storybook/src/components/app/github/github-connection.tsx';
import { GitHubDialog } from '#storybook/src/components/app/github/github-dialog.tsx';
import { ButtonLink } from '#storybook/src/components/app/github/github-link.tsx';
import { SearchField } from '#storybook/src/components/app/search-field.tsx';
import { LongRows } from '#storybook/src/components/app/settings/long-rows.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type {
  ProjectGithub,
  ProjectGithubState,
  RepositoryRow,
} from '#storybook/src/lib/github/project-github.ts';

/**
 * The caller passes `state` in beside `github`, so this row shows the same reading its parent
 * rendered from. The picker hands down what `useGithub` gave it.
 */
type GitHubAccessProps = {
  readonly github: ProjectGithub;
  readonly state: ProjectGithubState;
  /**
   * Blocks the button alone. A dialog that is already open stays open when this turns true.
   */
  readonly disabled?: boolean;
};

/** Says which organization the repositories come from. */
export function GitHubAccess({ github, state, disabled = false }: GitHubAccessProps) {
  // Matters when `github` has no `serverSettings`: the press then opens the dialog right here.
  // With `serverSettings`, the press goes there and this stays false.
  const [managing, setManaging] = useState(false);
  return (
    <div className="flex items-center gap-2.5">
      <GitBranch aria-hidden="true" className="shrink-0 text-muted-foreground" />
      <div className="min-w-0 flex-1">
        <p className="truncate font-medium">{state.organization}</p>
        <p className="text-muted-foreground text-note">Connected through this server</p>
      </div>
      <Button
        variant="link"
        disabled={disabled}
        onClick={() => (github.serverSettings ? github.serverSettings() : setManaging(true))}
        className="px-0"
      >
        Manage GitHub access
      </Button>
      {managing && <GitHubDialog github={github} onClose={() => setManaging(false)} />}
    </div>
  );
}

/**
 * `private` is a reserved word in a module, so the card can't destructure it into a variable of
 * that name. It stays in the rest object and is read as `props.private`.
 */
type RepositoryCardProps = {
  readonly name: string;
  readonly private: boolean;
  readonly status: string;
  /**
   * Drawn at the end of the card as it comes. The card adds no behaviour to it, so its handlers
   * and disabled state are up to the caller.
   */
  readonly action: ReactNode;
};

/** The one that was chosen. */
export const RepositoryCard = ({ name, status, action, ...props }: RepositoryCardProps) => (
  <div className="flex items-center gap-3 rounded-lg px-3.5 py-2.5 inset-ring inset-ring-border">
    <FolderGit2 aria-hidden="true" className="shrink-0 text-muted-foreground" />
    <div className="min-w-0 flex-1">
      <p className="wrap-anywhere font-medium">{name}</p>
      <p className="flex flex-wrap items-center gap-x-2 text-muted-foreground text-note">
        {status}
        {props.private && <Private />}
      </p>
    </div>
    {action}
  </div>
);

/**
 * The lock is hidden from screen readers because the word beside it already says the same.
 * `PrivateMark` is the form without a word.
 */
export const Private = () => (
  <span className="inline-flex max-w-full items-center gap-1">
    <Lock aria-hidden="true" className="size-3 shrink-0" />
    <span className="truncate">Private</span>
  </span>
);

type RepositoryPickerProps = {
  readonly github: ProjectGithub;
  /**
   * Compared with `row.id`. Left undefined, no row shows as pressed.
   */
  readonly selectedId?: number | undefined;
  /**
   * Gets the whole row, not just its id, so the caller needs no second lookup.
   */
  readonly onSelect: (repository: RepositoryRow) => void;
  readonly disabled?: boolean;
  /** By their full names. */
  readonly alreadyAdded?: readonly string[];
  /** Somebody has just asked for the list. */
  readonly autoFocus?: boolean;
};

/**
 * Looks for the search as one piece anywhere in the full name, whatever its case: "acme/we" finds
 * "Acme/Web", but "acme web" doesn't, since the words aren't taken apart. A search of nothing but
 * spaces counts as none and gives back the same array, not a copy.
 */
export function findRepositories(rows: readonly RepositoryRow[], search: string) {
  const words = search.trim().toLowerCase();
  return words ? rows.filter(({ fullName }) => fullName.toLowerCase().includes(words)) : rows;
}

/**
 * Reads the connection, narrows its repositories by the search and draws a row for each one left.
 * Choosing a row reports it through `onSelect` and changes nothing here; the tick moves once the
 * caller passes a new `selectedId`.
 */
export function RepositoryPicker({
  github,
  selectedId,
  onSelect,
  disabled = false,
  alreadyAdded = [],
  autoFocus = false,
}: RepositoryPickerProps) {
  // This one reading feeds the connection notice, the organization row and the list alike, so they
  // can't disagree within a render.
  const state = useGithub(github);
  const [search, setSearch] = useState('');
  // `managementURL` may be missing, and the link to manage access is then left out.
  const { phase, repositories, managementURL } = state;
  const found = useMemo(() => findRepositories(repositories, search), [repositories, search]);
  // Lower-cased here and again at the lookup, so "Acme/Web" in `alreadyAdded` marks the row
  // "acme/web" as added. The set spares a walk through the whole list for each row.
  const added = useMemo(
    () => new Set(alreadyAdded.map((name) => name.toLowerCase())),
    [alreadyAdded],
  );
  // Stands after the hooks on purpose. React needs the same hooks in each render, so leaving
  // earlier would break the component when the phase turns to ready.
  if (phase !== 'ready') return <GitHubConnectionState github={github} state={state} />;
  // An empty list has two explanations, told apart by the trimmed search, just as
  // `findRepositories` reads it. With "  " typed and nothing to list, the text says that no
  // repositories are available, not that none match.
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <GitHubAccess github={github} state={state} disabled={disabled} />
      <SearchField
        label="Search repositories"
        placeholder="Search repositories…"
        value={search}
        onValueChange={setSearch}
        disabled={disabled}
        autoFocus={autoFocus}
      />
      {found.length ? (
        <section
          aria-label="Available repositories"
          className="max-h-60 overflow-y-auto overscroll-contain rounded-lg p-1 inset-ring inset-ring-border"
        >
          <LongRows>
            {found.map((row) => (
              <Row
                key={row.id}
                row={row}
                selected={row.id === selectedId}
                added={added.has(row.fullName.toLowerCase())}
                disabled={disabled}
                onSelect={onSelect}
              />
            ))}
          </LongRows>
        </section>
      ) : (
        <p role="status" className="py-6 text-center text-muted-foreground text-note">
          {search.trim()
            ? 'No repositories match your search.'
            : 'No repositories are available. Update repository access on GitHub, then refresh.'}
        </p>
      )}
      <div className="flex flex-wrap items-center justify-between gap-2">
        <p className="min-w-40 flex-1 text-muted-foreground text-note">
          Access changes apply to other projects in this server too.
        </p>
        {managementURL && <ButtonLink href={managementURL}>Manage repository access</ButtonLink>}
        <Button variant="ghost" size="sm" disabled={disabled} onClick={() => void github.refresh()}>
          Refresh
        </Button>
      </div>
    </div>
  );
}

/**
 * The picker works out `selected` and `added` and passes plain booleans. When the choice moves
 * from one row to another, the props of just those two change, and `memo` can skip the others.
 */
type RowProps = {
  readonly row: RepositoryRow;
  readonly selected: boolean;
  readonly added: boolean;
  readonly disabled: boolean;
  readonly onSelect: (repository: RepositoryRow) => void;
};

/**
 * `memo` saves drawing a long list again for each letter typed, but only while `onSelect` stays
 * the same function between renders. A caller that passes a new one each time loses that gain.
 */
const Row = memo(function Row({ row, selected, added, disabled, onSelect }: RowProps) {
  // Shown in two lines: the name that `repoName` gives, and below it the part before the first
  // slash, so "acme/web" has "acme" there. This counts on a slash being in the full name.
  const { fullName } = row;
  return (
    <button
      type="button"
      aria-label={`Select ${fullName}`}
      aria-pressed={selected}
      disabled={disabled || added}
      onClick={() => onSelect(row)}
      className={cn(
        'flex min-h-11 w-full items-center gap-3 rounded-md px-2.5 py-1 text-start transition-colors hover:bg-accent focus-visible:-outline-offset-2 disabled:pointer-events-none disabled:opacity-50',
        selected && 'bg-primary-soft',
      )}
    >
      <span className="flex min-w-0 flex-1 flex-col">
        <span className="truncate font-medium">{repoName(fullName)}</span>
        <span className="truncate text-caption text-muted-foreground">
          {fullName.slice(0, fullName.indexOf('/'))}
        </span>
      </span>
      {added && <span className="text-muted-foreground text-note">Already added</span>}
      {row.private && <PrivateMark />}
      {selected ? (
        <Check aria-hidden="true" className="text-primary" />
      ) : (
        <ArrowRight aria-hidden="true" className="text-muted-foreground rtl:rotate-180" />
      )}
    </button>
  );
});

/**
 * No word stands beside this lock, so it carries its own label, unlike the one in `Private`.
 */
export const PrivateMark = () => (
  <Lock role="img" aria-label="Private repository" className="size-3.5 text-muted-foreground" />
);
