/** What was seen of a pull request: for which commits and when, and never as more than that. */
import { RefreshCw } from 'lucide-react';
import { useId } from 'react';
import type { PullRequestSnapshot } from '#backend/records/pull-request.ts';
import { parseGithubPullRequest } from '#common/github-links.ts';
import { Facts } from '#storybook/src/components/app/project/evidence/facts.tsx';
import {
  isFresh,
  type PullRecord,
  type RefreshPull,
} from '#storybook/src/components/app/project/evidence/judge.ts';
import { Moment } from '#storybook/src/components/app/project/evidence/moment.tsx';
import { OutsideLink } from '#storybook/src/components/app/project/evidence/outside-link.tsx';
import { PullActivitySummary } from '#storybook/src/components/app/project/evidence/pull-activity.tsx';
import {
  useFreshness,
  useRefresh,
} from '#storybook/src/components/app/project/evidence/use-refresh.ts';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/**
 * The button needs both `canEdit` and `onRefresh`. `canManage` only chooses the advice given when
 * the connection is at fault.
 */
type PullSnapshotProps = {
  readonly record: PullRecord;
  readonly canEdit: boolean;
  /** They can do something about the connection themselves. */
  readonly canManage: boolean;
  /** Resolves with the version that confirms it. */
  readonly onRefresh?: RefreshPull | undefined;
};

/**
 * Draft isn't one of these states; it is shown beside them.
 */
const STATES = { merged: 'Merged', closed: 'Closed', open: 'Open' };

/**
 * The snapshot and the activity are judged apart, each against the link as it is now, so one can
 * be missing or old while the other still holds.
 */
export function ProjectPrSnapshot({ record, canEdit, canManage, onRefresh }: PullSnapshotProps) {
  const { url, github, githubActivity } = record;
  const heading = useId();
  // The button is marked with `aria-disabled` and not `disabled`, so it keeps its focus during a
  // refresh but also goes on receiving clicks. `refresh` therefore has to ignore presses while one
  // is pending.
  const { section, button, pending, confirmed, error, refresh } = useRefresh(
    record,
    canEdit,
    onRefresh,
  );
  // Passed to both the activity section and `statusOf`, so the badge and the status line can't
  // disagree about age.
  const now = useFreshness(githubActivity);
  const snapshot = acceptedOf(record);
  // Stale in two ways: the stored status says so, or there is a snapshot that `acceptedOf` turned
  // down. If the link now leads to pull request 1 and the snapshot is of 42, the second applies,
  // even without any error.
  const isStale = github?.status === 'stale' || (!!github?.snapshot && !snapshot);
  // Joins the error of a refresh made here with the one stored in the record; it only turns the
  // button's text into “Try again”.
  const hasFailed = !!error || !!github?.error;
  return (
    <section
      ref={section}
      aria-labelledby={heading}
      aria-busy={pending}
      className="wrap-anywhere grid w-full grid-cols-1 gap-3 border-t pt-4"
    >
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 id={heading} className="wrap-anywhere min-w-0 font-semibold text-read">
          GitHub snapshot
        </h3>
        {canEdit && onRefresh && (
          <Button
            ref={button}
            variant="outline"
            size="sm"
            aria-disabled={pending || undefined}
            onClick={refresh}
            className="aria-disabled:opacity-50"
          >
            <RefreshCw
              aria-hidden="true"
              className={cn(pending && 'animate-spin motion-reduce:animate-none')}
            />
            {pending ? 'Refreshing…' : hasFailed ? 'Try again' : 'Refresh from GitHub'}
          </Button>
        )}
      </div>
      {snapshot ? (
        <Snapshot snapshot={snapshot} />
      ) : (
        <>
          {url && /^https:\/\//i.test(url) && (
            <p>
              <OutsideLink href={url}>{url.slice('https://'.length)}</OutsideLink>
            </p>
          )}
          <p className="text-muted-foreground text-note">
            {github?.error ? 'GitHub snapshot unavailable.' : 'Not checked yet.'}
          </p>
        </>
      )}
      {(isStale || github?.error) && (
        <Alert role="status">
          <AlertTitle>
            {github?.snapshot ? 'Snapshot may be out of date' : 'Couldn’t update snapshot'}
          </AlertTitle>
          <AlertDescription>{reasonOf(github?.error, canManage)}</AlertDescription>
        </Alert>
      )}
      <PullActivitySummary record={record} now={now} />
      {error && (
        <Alert>
          <AlertTitle>Couldn’t confirm activity</AlertTitle>
          <AlertDescription>{error}</AlertDescription>
        </Alert>
      )}
      {!canEdit && (
        <p className="text-muted-foreground text-note">
          View only. Edit access is required to refresh.
        </p>
      )}
      <p role="status" className="text-muted-foreground text-note">
        {statusOf(record, { pending, error, isConfirmed: confirmed === record.version, now })}
      </p>
    </section>
  );
}

/** The stored one, unless it belongs to another link by now. */
function acceptedOf({ url, github }: PullRecord): PullRequestSnapshot | undefined {
  const snapshot = github?.snapshot;
  // The snapshot's repository goes along to the parser, so the comparison below is left with the
  // number. Without a snapshot that number is undefined, matches nothing, and the result is
  // undefined as well.
  const target = parseGithubPullRequest(url, snapshot?.repo);
  return target && target.number === snapshot?.number ? snapshot : undefined;
}

/**
 * `isConfirmed` holds only while the confirmed version equals the record's. If 7 was confirmed and
 * the record moves on to 8, the status line goes back to calling it a saved observation.
 */
type Standing = { pending: boolean; error: string; isConfirmed: boolean; now: number };

/**
 * The order of the cases is the rule: a running refresh hides everything else, then anything
 * unconfirmed or failed counts as merely saved, and only after that may something be called
 * updated.
 */
function statusOf(
  { github, githubActivity }: PullRecord,
  { pending, error, isConfirmed, now }: Standing,
): string {
  if (pending) {
    return 'Refreshing PR evidence. The previous observation is kept until confirmation finishes.';
  }
  if (!isConfirmed || error || github?.status !== 'checked') {
    return 'A saved observation from GitHub. Refresh to check for changes.';
  }
  if (!githubActivity) return 'Snapshot updated.';
  const { status, observation, snapshot } = githubActivity;
  // Prefers the latest observation to the complete snapshot, as `judge` does, so that both speak
  // of the same evidence.
  const seen = observation ?? snapshot;
  // A confirmed refresh doesn't stay good: once `now` is 300,000 ms past the observation, the text
  // changes to unconfirmed without any new answer.
  return seen && isFresh(seen.observedAt, now) && status === 'observed_current'
    ? 'Checks and reviews updated.'
    : 'Current activity is unconfirmed. Retained observations remain labelled below.';
}

/**
 * Gives advice for what the reader can do next, so codes with the same remedy share a text.
 */
function reasonOf(error: string | undefined, canManage: boolean): string {
  switch (error) {
    // Reached when the snapshot is stale without an error, which is why the text speaks of a
    // change and not of a failure.
    case undefined:
      return 'The linked PR or repository connection changed. Refresh to check the current pull request.';
    // All four are cured in the connection's settings, which only some readers can open; the
    // others are told whom to ask.
    case 'connection_required':
    case 'repository_mismatch':
    case 'unauthorized':
    case 'forbidden':
      return canManage
        ? 'Check this repository’s GitHub connection in server settings, then try again.'
        : 'Ask a server admin to check this repository’s GitHub connection, then try again.';
    case 'unsupported_url':
      return 'This link is not a supported GitHub pull request. Ask the author to update the linked PR.';
    case 'not_found':
      return 'This pull request could not be read. Check the link and repository connection, then try again.';
    case 'rate_limited':
      return 'GitHub’s request limit was reached. Try again later.';
    case 'timeout':
      return 'GitHub took too long to respond. Try again.';
    // Also catches codes that have no text of their own yet, so the alert is never left without a
    // reason.
    default:
      return 'GitHub could not provide a current snapshot. Check the repository connection or try again.';
  }
}

/**
 * Receives only what `acceptedOf` let through. The head commit is printed in full and selectable,
 * so it can be copied and compared.
 */
const Snapshot = ({ snapshot }: { readonly snapshot: PullRequestSnapshot }) => (
  <>
    <p className="flex flex-wrap items-center gap-x-3 gap-y-1 text-note">
      <OutsideLink href={snapshot.url}>
        {snapshot.repo}/pull/{snapshot.number}
      </OutsideLink>
      <Badge variant="secondary" className="bg-primary-soft text-primary">
        {STATES[snapshot.state]}
      </Badge>
      {snapshot.draft ? 'Draft' : 'Not a draft'}
    </p>
    <Facts>
      <dt>Head SHA</dt>
      <dd className="wrap-anywhere select-text font-mono">{snapshot.headSha}</dd>
      <dt>Last checked</dt>
      <dd>
        <Moment at={snapshot.checkedAt} />
      </dd>
    </Facts>
  </>
);
