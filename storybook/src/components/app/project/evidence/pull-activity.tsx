/*
 * Shows the checks and reviews stored for a pull request, under a badge that says how far they
 * still hold. `judge` sorts the evidence once per render, and the badge, notes and bundles all
 * follow that one result. What is displayed goes to `Bundle` with the verdict on it, while an
 * earlier complete observation is folded away and always passed as not current.
 */
import { Check } from 'lucide-react';
import { useId } from 'react';
import { Bundle } from '#storybook/src/components/app/project/evidence/bundle.tsx';
import { errorText, Fold } from '#storybook/src/components/app/project/evidence/collection.tsx';
import { judge, type PullRecord } from '#storybook/src/components/app/project/evidence/judge.ts';
import { Moment } from '#storybook/src/components/app/project/evidence/moment.tsx';
import { Alert, AlertDescription, AlertTitle } from '#storybook/src/components/ui/alert.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';

/**
 * `now` is handed in instead of read from the clock, so that this section and the status line of
 * its parent judge by the same moment.
 */
type PullActivitySummaryProps = { readonly record: PullRecord; readonly now: number };

export function PullActivitySummary({ record, now }: PullActivitySummaryProps) {
  const { githubActivity } = record;
  // `displayed` may be set even when the evidence belongs to another link, so the mismatch has to
  // be tested first below. If only a complete snapshot is stored and it has grown old, `displayed`
  // is undefined and `earlier` holds it: the fold appears alone, without the note that nothing was
  // observed.
  const { source, matches, current, partial, displayed, earlier } = judge(record, now);
  // Despite its name this is the id of the badge, not of the `h3`. The section is described by it,
  // so its standing is announced along with its label.
  const heading = useId();
  return (
    <section
      aria-label="Checks and reviews"
      aria-describedby={heading}
      tabIndex={-1}
      className="grid w-full grid-cols-1 gap-3 border-t pt-4 outline-hidden"
    >
      <div className="flex flex-wrap items-center justify-between gap-2">
        <h3 className="wrap-anywhere min-w-0 font-semibold text-read">Checks and reviews</h3>
        <Badge id={heading} variant={current ? 'success' : 'outline'}>
          {current && <Check aria-hidden="true" />}
          {current
            ? 'Observed current'
            : partial
              ? 'Partial observation'
              : source
                ? 'Stale observation'
                : 'Unavailable'}
        </Badge>
      </div>
      {githubActivity?.error && (
        <p className="text-note">
          Latest attempt{' '}
          {githubActivity.attemptedAt !== undefined && <Moment at={githubActivity.attemptedAt} />} ·{' '}
          {errorText(githubActivity.error)}
        </p>
      )}
      {source && !matches ? (
        <Alert role="status">
          <AlertTitle>Linked source changed</AlertTitle>
          <AlertDescription>Cached activity is hidden. Refresh to read this PR.</AlertDescription>
        </Alert>
      ) : displayed ? (
        <>
          <p className="text-muted-foreground text-note">
            {current ? 'Observed' : 'Latest observation'} <Moment at={displayed.observedAt} />
            {!current && ' · Current status unconfirmed.'}
          </p>
          <Bundle bundle={displayed} current={current} />
        </>
      ) : (
        !earlier && (
          <p className="text-muted-foreground text-note">
            {githubActivity ? 'No activity observation available.' : 'Not observed yet.'} Basic PR
            metadata remains available above.
          </p>
        )
      )}
      {earlier && (
        <Fold
          label={
            <>
              Earlier complete observation · <Moment at={earlier.observedAt} />
            </>
          }
        >
          <p className="text-muted-foreground text-note">
            Earlier evidence for its own revisions; not current status.
          </p>
          <Bundle bundle={earlier} current={false} />
        </Fold>
      )}
      {matches && !current && (
        <p className="text-note">
          Refresh to check the current head, base and repository connection.
        </p>
      )}
      <p className="text-muted-foreground text-note">
        Check runs and status contexts are separate observations. Required checks and merge
        readiness are not assessed.
      </p>
    </section>
  );
}
