/*
 * Shows who reported a record, where its review stands, and the evidence behind it. `Evidence`
 * always gives the reporter's line, adds `ReviewLine` for the kinds in `REVIEWED`, and folds the
 * rest away. The review line goes by the record's current revision alone, while the folded part
 * lists reviews of earlier revisions too and marks them.
 */
import { CircleAlert, CircleCheck } from 'lucide-react';
import type { ProjectRecord, RecordReview } from '#backend/records/project.ts';
import { ProjectLink } from '#storybook/src/components/app/project/project-link.tsx';
import { Disclosure } from '#storybook/src/components/ui/disclosure.tsx';

type EvidenceProps = {
  readonly record: ProjectRecord;
  readonly nameOf: (id: string) => string;
};

/**
 * Only these kinds say where their review stands, even if that is "Awaiting independent review".
 * Reviews of other kinds still show in the folded part.
 */
const REVIEWED: ProjectRecord['kind'][] = ['validation', 'outcome', 'pull_request'];

/** Who reported something, and how others found it. */
export function Evidence({ record, nameOf }: EvidenceProps) {
  const { kind, by, owner, revision, evidence, url, reviews } = record;
  // With none of these there is nothing to unfold, so the disclosure is left out altogether.
  const isPlain = !evidence && !revision && !url && !reviews.length;
  return (
    <div className="grid grid-cols-1 gap-1 text-muted-foreground text-note">
      <p className="wrap-anywhere">
        {kind === 'decision' ? 'Asked' : 'Reported'} by {nameOf(by)}
        {owner !== undefined && ` · Assigned to: ${nameOf(owner)}`}
      </p>
      {REVIEWED.includes(kind) && <ReviewLine record={record} nameOf={nameOf} />}
      {!isPlain && (
        <Disclosure label="Evidence and review" className="-ms-2">
          <div className="grid grid-cols-1 gap-2">
            {revision && (
              <p>
                Revision <code className="font-mono text-caption">{revision}</code>
              </p>
            )}
            {evidence && <p className="whitespace-pre-wrap">{evidence}</p>}
            {url && (
              <p>
                <ProjectLink href={url}>
                  {kind === 'pull_request' ? 'Open pull request' : 'Open linked artifact'}
                </ProjectLink>
              </p>
            )}
            {reviews.map((review) => (
              <div key={`${review.by} ${review.at}`}>
                <p>
                  {nameOf(review.by)} · {isPassed(review) ? 'Review passed' : 'Changes requested'}
                  {review.revision !== revision && ' · Earlier revision'}
                </p>
                {review.evidence && <p className="whitespace-pre-wrap">{review.evidence}</p>}
              </div>
            ))}
          </div>
        </Disclosure>
      )}
    </div>
  );
}

/**
 * Every status other than "passed" is worded as changes requested.
 */
const isPassed = ({ status }: RecordReview) => status === 'passed';

function reviewWords(
  { reviews, revision }: Pick<ProjectRecord, 'reviews' | 'revision'>,
  nameOf: (id: string) => string,
): string {
  // The last match in the list wins, so reviews must come oldest first. If "a1" passed and the
  // record is now at "b2" without a review of its own, it is awaiting one again. A record without
  // a revision matches reviews that have none either.
  const current = reviews.findLast((review) => review.revision === revision);
  if (!current) return 'Awaiting independent review';
  const name = nameOf(current.by);
  return isPassed(current)
    ? `Independent review reported by ${name}`
    : `Changes requested by ${name}`;
}

function ReviewLine({ record, nameOf }: EvidenceProps) {
  // The same lookup as in `reviewWords`: change both together, or the icon may contradict the
  // words. Without a current review the alert icon shows.
  const current = record.reviews.findLast((review) => review.revision === record.revision);
  const passed = !!current && isPassed(current);
  const Icon = passed ? CircleCheck : CircleAlert;
  return (
    <p className="wrap-anywhere flex items-center gap-2">
      <Icon aria-hidden="true" className={passed ? 'text-success' : ''} />
      <span className="min-w-0">{reviewWords(record, nameOf)}</span>
    </p>
  );
}
