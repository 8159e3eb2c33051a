/** One look at a pull request, with the commits that it was for. */
import type { ActivityBundle } from '#backend/records/pull-request.ts';
import { short } from '#common/github-links.ts';
import {
  COVERAGE,
  errorText,
  Fold,
  Scope,
} from '#storybook/src/components/app/project/evidence/collection.tsx';
import { Facts } from '#storybook/src/components/app/project/evidence/facts.tsx';
import { Moment } from '#storybook/src/components/app/project/evidence/moment.tsx';
import { OutsideLink } from '#storybook/src/components/app/project/evidence/outside-link.tsx';
import { reviewLabels } from '#storybook/src/components/app/project/evidence/review-labels.ts';

/**
 * `current` is the caller's verdict and is not worked out here. It changes wording only: the same
 * rows and commits are shown either way, so an earlier bundle given `false` reads as “Observed
 * head” instead of “Head”.
 */
type BundleProps = { readonly bundle: ActivityBundle; readonly current: boolean };

/**
 * A test merge gets its own scope only when it is verified and has one. A verified merge without a
 * scope falls through to the “Unavailable” text, so no results appear without the commit that they
 * belong to. The merge error is added to that text alone and isn't shown beside a verified scope.
 */
export function Bundle({ bundle, current }: BundleProps) {
  const { identity, head, merge } = bundle;
  const { repo } = identity;
  return (
    <>
      <Identity bundle={bundle} />
      <Scope title={current ? 'Head' : 'Observed head'} repo={repo} scope={head} />
      {merge.state === 'verified' && merge.scope ? (
        <Scope title="Verified test merge" repo={repo} scope={merge.scope} />
      ) : (
        <p className="text-note">
          Test merge:{' '}
          {merge.state === 'pending'
            ? 'Pending; no verified candidate.'
            : 'Unavailable; no verified candidate results.'}
          {merge.error && ` ${errorText(merge.error)}`}
        </p>
      )}
      <Reviews bundle={bundle} current={current} />
      <Comments bundle={bundle} current={current} />
    </>
  );
}

const Identity = ({ bundle }: Pick<BundleProps, 'bundle'>) => {
  const { identity, startedAt, observedAt } = bundle;
  const { repo, number, headSha, baseSha, candidateSha } = identity;
  // The test merge row is left out when there is no candidate commit. Names double as React keys,
  // so they must stay distinct. The keyed wrapper around each pair has `contents`, which lets its
  // `dt` and `dd` take part in the two-column grid of `Facts` as if the wrapper weren't there.
  const commits = [
    ['Head', headSha],
    ['Base', baseSha],
    ...(candidateSha ? [['Test merge', candidateSha]] : []),
  ];
  return (
    <Fold label="Revision and observation details">
      <Facts>
        <dt>PR</dt>
        <dd className="wrap-anywhere">
          {repo} #{number}
        </dd>
        {commits.map(([name, sha]) => (
          <div key={name} className="contents">
            <dt>{name}</dt>
            <dd className="wrap-anywhere select-text font-mono">{sha}</dd>
          </div>
        ))}
        <dt>Read started</dt>
        <dd>
          <Moment at={startedAt} />
        </dd>
        <dt>Observed</dt>
        <dd>
          <Moment at={observedAt} />
        </dd>
      </Facts>
    </Fold>
  );
};

/**
 * The counts come ready-made in `summary`, while the label of each row is worked out here from all
 * rows and the head commit.
 */
function Reviews({ bundle: { reviews, identity }, current }: BundleProps) {
  const { coverage, summary, observedAt, rows } = reviews;
  const { approved, changesRequested, earlier, dismissed, commented, unknown } = summary;
  // Both halves are needed. An incomplete collection may lack a reviewer's later verdict, so its
  // counts are withheld and the fold is labelled with the coverage instead.
  const isKnown = coverage === 'api_complete' && summary.known;
  // Runs parallel to `rows`: label 2 belongs to row 2. Filtering or sorting the rows below without
  // doing the same here would give reviewers each other's verdicts.
  const labels = reviewLabels(rows, identity.headSha);
  // The fold's label is joined from parts so that a zero `unknown` leaves no dangling dot. With
  // earlier 1, dismissed 0, commented 2 and unknown 1 it reads “Earlier head: 1 · Dismissed: 0 ·
  // Comments: 2 · Unknown: 1”.
  return (
    <section aria-label="Published GitHub reviews" className="grid grid-cols-1 gap-1">
      <h4 className="font-medium text-note">Published reviews</h4>
      <p className="text-muted-foreground text-note">
        {isKnown
          ? `${current ? 'Current' : 'Observed'} head: ${approved} approved · ${changesRequested} changes requested`
          : 'Review aggregate unknown for the observed head.'}
      </p>
      <Fold
        label={[
          isKnown
            ? `Earlier head: ${earlier} · Dismissed: ${dismissed} · Comments: ${commented}`
            : COVERAGE[coverage],
          ...(unknown ? [`Unknown: ${unknown}`] : []),
        ].join(' · ')}
      >
        <p className="text-muted-foreground text-note">
          Published observations, not a merge decision. {COVERAGE[coverage]}. Observed{' '}
          <Moment at={observedAt} />.
        </p>
        {rows.length > 0 && (
          <ul className="flex flex-col gap-2 text-note">
            {rows.map(({ id, user, url, state, commitId, submittedAt }, index) => (
              <li key={id}>
                <p>
                  <OutsideLink href={url}>{user}</OutsideLink> · {labels[index]}
                </p>
                <p className="text-muted-foreground">
                  {state.toLowerCase().replaceAll('_', ' ')} · {short(commitId)} ·{' '}
                  <Moment at={submittedAt} />
                </p>
              </li>
            ))}
          </ul>
        )}
      </Fold>
    </section>
  );
}

/**
 * Missing `comments` means that nobody has looked yet, which is worded differently from having
 * looked and found none. Rows are listed even next to an error. Each row can be found by
 * `data-review-comment` and focused by script, while Tab passes over it.
 */
function Comments({ bundle: { comments }, current }: BundleProps) {
  // Only a complete read without an error can prove that there are none; a partial one with 0 rows
  // shows just its coverage. The first comparison also fails when `comments` is undefined, so the
  // later reads are never reached then.
  const isEmpty = comments?.coverage === 'api_complete' && !comments.error && !comments.rows.length;
  return (
    <section aria-label="Published review comments" className="grid grid-cols-1 gap-1">
      <h4 className="font-medium text-note">Review comments</h4>
      <p className="text-muted-foreground text-note">
        {comments ? (
          <>
            {COVERAGE[comments.coverage]} · Observed <Moment at={comments.observedAt} />
            {comments.error && ` · ${errorText(comments.error)}`}
          </>
        ) : (
          'Review comments have not been observed.'
        )}
        {!current && ' Current comment status unconfirmed.'}
      </p>
      {isEmpty && (
        <p className="text-muted-foreground text-note">
          No published review comments in this observation.
        </p>
      )}
      {comments && comments.rows.length > 0 && (
        <ul className="flex flex-col gap-2 text-note">
          {comments.rows.map(({ id, user, url, path, line, commitId, updatedAt }) => (
            <li key={id} data-review-comment={id} tabIndex={-1} className="rounded-xs">
              <OutsideLink href={url}>
                {user} · Review comment #{id}
              </OutsideLink>
              <p className="wrap-anywhere text-muted-foreground">
                {path}
                {line !== undefined && `:${line}`} · {short(commitId)} · Updated{' '}
                <Moment at={updatedAt} />
              </p>
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
