/** Things that were observed together, folded away under how they are on the whole. */
import { type ReactNode, use } from 'react';
import type { CommitScope, ObservedCollection } from '#backend/records/pull-request.ts';
import { GITHUB, short } from '#common/github-links.ts';
import { Moment } from '#storybook/src/components/app/project/evidence/moment.tsx';
import { OutsideLink } from '#storybook/src/components/app/project/evidence/outside-link.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '#storybook/src/components/ui/collapsible.tsx';
import { FoldArrow } from '#storybook/src/components/ui/fold-arrow.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { GithubPagesContext } from '#storybook/src/lib/github/pages.ts';

/**
 * Serves both the state of a single row and the summary of a whole collection; “empty” and “mixed”
 * only make sense for the latter.
 */
const LABELS: Readonly<Record<string, string>> = {
  success: 'Success',
  failure: 'Failure',
  pending: 'Pending',
  neutral: 'Neutral',
  skipped: 'Skipped',
  canceled: 'Canceled',
  unknown: 'Unknown',
  empty: 'None observed',
  mixed: 'Mixed results',
};

/**
 * Looked up directly, without the fallback that the other two tables have, so each coverage that
 * the records allow needs an entry here.
 */
export const COVERAGE = {
  api_complete: 'API collection complete',
  partial: 'Partial collection',
  unavailable: 'Collection unavailable',
} as const;

/**
 * Short texts for a failed read of activity. The snapshot's own errors are worded separately in
 * `reasonOf`, where the advice depends on who is looking.
 */
const ERRORS: Readonly<Record<string, string>> = {
  forbidden: 'GitHub denied this read (403).',
  rate_limited: 'GitHub’s request limit was reached.',
  timeout: 'GitHub took too long to respond.',
  connection_required: 'The repository connection is unavailable.',
  changed: 'The PR revision changed during the read.',
  partial: 'Some GitHub collections could not be completed.',
  budget: 'The bounded read did not complete.',
};

/** Newer backends may send words that aren't here yet. */
const wordIn = (table: Readonly<Record<string, string>>, key = '') =>
  Object.hasOwn(table, key) ? table[key] : undefined;

/**
 * A missing code gives the general sentence too, never an empty text, so callers first check that
 * there is an error at all.
 */
export const errorText = (code?: string): string =>
  wordIn(ERRORS, code) ?? 'GitHub activity could not be read.';

/**
 * A state such as “toString” also ends as “Unknown”, because the lookup accepts only the table's
 * own keys and not what objects inherit.
 */
const labelOf = (state: string): string => wordIn(LABELS, state) ?? 'Unknown';

type FoldProps = {
  readonly label: ReactNode;
  /** At the end of the row. */
  readonly end?: ReactNode;
  readonly children: ReactNode;
};

/**
 * `label` and `end` both sit inside the trigger, so a press on either opens or closes the fold.
 * Links and buttons belong in `children`, since they can't be nested in a control.
 */
export const Fold = ({ label, end, children }: FoldProps) => (
  <Collapsible className="min-w-0">
    <CollapsibleTrigger className="flex min-h-7 w-full items-baseline gap-2.5 rounded-sm text-start text-note">
      <FoldArrow className="translate-y-0.5" />
      <span className="wrap-anywhere min-w-0 flex-1">{label}</span>
      {end}
    </CollapsibleTrigger>
    <CollapsibleContent>
      <div className="flex flex-col gap-2 ps-6 pt-1 pb-2">{children}</div>
    </CollapsibleContent>
  </Collapsible>
);

type ScopeProps = {
  readonly title: string;
  readonly repo: string;
  readonly scope: CommitScope;
};

/**
 * Check runs and commit statuses stay two collections with a summary each and are never merged
 * into one result. The heading shortens the commit, but the links carry it in full. Check runs
 * also name their app, so two runs called “build” from apps 7 and 9 can be told apart: “build ·
 * app 7” and “build · app 9”.
 */
export const Scope = ({ title, repo, scope: { sha, checks, statuses } }: ScopeProps) => (
  <section aria-label={title} className="grid grid-cols-1 gap-1">
    <h4 className="font-medium text-note">
      {title} <code className="ps-1.5 font-mono text-muted-foreground">{short(sha)}</code>
    </h4>
    <Collection
      kind="Check runs"
      page={`${GITHUB}/${repo}/commit/${sha}/checks`}
      collection={checks}
    >
      {({ name, appId }) => `${name} · app ${appId}`}
    </Collection>
    <Collection
      kind="Commit status contexts"
      page={`${GITHUB}/${repo}/commit/${sha}/checks`}
      collection={statuses}
    >
      {({ context }) => context}
    </Collection>
  </section>
);

/**
 * `children` is a plain function from a row to its text, which lets one component list rows of
 * different shapes with their types intact.
 */
type CollectionProps<Row> = {
  readonly kind: string;
  /** Where GitHub shows them. */
  readonly page: string;
  readonly collection: ObservedCollection<string, Row>;
  readonly children: (row: Row) => string;
};

/**
 * A row needs an `id` for its key and a `state` for its label; whatever else it holds is left to
 * `children`.
 */
function Collection<Row extends { id: number; state: string }>({
  kind,
  page,
  collection: { coverage, summary, observedAt, error, rows },
  children,
}: CollectionProps<Row>) {
  // Asked here as well as in `OutsideLink`, which would fall back to plain text and leave an
  // invitation to open something that can't be opened.
  const hasPage = use(GithubPagesContext);
  // Decides how much may be claimed. Three successful rows with the summary “success” but partial
  // coverage still show “Unknown” at the end of the row, since what wasn't read might have failed.
  // Likewise, no rows count as no entries only after a complete read.
  const isComplete = coverage === 'api_complete';
  return (
    <Fold
      label={
        <>
          {kind} <span className="text-muted-foreground">· {COVERAGE[coverage]}</span>
        </>
      }
      end={
        <span
          className={cn(
            'wrap-anywhere max-w-1/2 text-end font-medium',
            summary === 'failure' && 'text-destructive',
          )}
        >
          {isComplete ? labelOf(summary) : 'Unknown'}
        </span>
      }
    >
      <p className="text-muted-foreground text-note">
        Observed <Moment at={observedAt} />
        {error && ` · ${errorText(error)}`}
      </p>
      {rows.length ? (
        <ul className="divide-y text-note">
          {rows.map((row) => (
            <li key={row.id} className="flex items-baseline justify-between gap-3 py-1.5">
              <span className="wrap-anywhere min-w-0">{children(row)}</span>
              <span className={row.state === 'failure' ? 'text-destructive' : undefined}>
                {labelOf(row.state)}
              </span>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-note">
          {isComplete
            ? 'No entries observed.'
            : 'No entries available; this does not establish an empty collection.'}
        </p>
      )}
      {hasPage && (
        <p>
          <OutsideLink href={page}>Open commit checks on GitHub</OutsideLink>
        </p>
      )}
    </Fold>
  );
}
