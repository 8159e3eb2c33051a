/*
 * Turns a pull request's reviews into one label each, in two passes: the first finds the review
 * that holds each user's last verdict, the second words every review against that and the head
 * commit.
 */
import type { ObservedReview } from '#backend/records/pull-request.ts';

const NO_VERDICT = ['COMMENTED', 'UNKNOWN'];

const FIXED: Readonly<Record<string, string>> = {
  COMMENTED: 'Comment',
  DISMISSED: 'Dismissed',
  UNKNOWN: 'Unknown',
};

/** What each review still says, in the order given: only somebody's last verdict counts. */
export function reviewLabels(reviews: readonly ObservedReview[], headSha: string): string[] {
  const verdicts = new Map<number, number>();
  for (const { userId, state, id } of reviews) {
    // A later entry overwrites an earlier one, so the list must run from oldest to newest.
    // DISMISSED counts as a verdict: if user 7 approves as review 1 and review 2 is DISMISSED,
    // review 1 reads as superseded.
    if (!NO_VERDICT.includes(state)) verdicts.set(userId, id);
  }
  return reviews.map(({ id, userId, state, commitId }) => {
    if (Object.hasOwn(FIXED, state)) return FIXED[state] ?? '';
    if (verdicts.get(userId) !== id) return 'Superseded published review';
    if (commitId !== headSha) return 'Earlier head';
    return state === 'APPROVED'
      ? 'Published approval for observed head'
      : 'Published changes requested for observed head';
  });
}
