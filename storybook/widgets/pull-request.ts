/** A pull request as it was seen, for the examples and tests of its views. */
import type {
  ActivityBundle,
  CommitScope,
  ObservedCollection,
} from '#backend/records/pull-request.ts';
import { pullUrl } from '#common/github-links.ts';
import type { PullRecord } from '#storybook/src/components/app/project/evidence/judge.ts';

const REPO = 'harbour-lane/repair-cafe';
const NUMBER = 12;
const HEAD = '8f2c1ab0d94e7736b1c5a2e80f6d3971c4be5a02';
const BASE = '1d0e5a7c3b92f4e86a01c7d25f3b8e94a6c07d18';
const CANDIDATE = '3e91c0725f4ab8d6e19c03a7b5d2f8460c7e1a9b';

/**
 * Rows are empty unless given, so a collection that is nothing but its summary needs no list.
 */
const complete = <Summary, Row>(summary: Summary, observedAt: number, rows: Row[] = []) =>
  ({ coverage: 'api_complete', summary, observedAt, rows }) satisfies ObservedCollection<
    Summary,
    Row
  >;

/**
 * One 'failure' settles the summary; every other mix counts as 'success', even no checks at all.
 * Ids are positions: the head gets build 0, old-phones 1 and day-sheet 2, and day-sheet makes it
 * 'failure', while the merge has only build and comes out as 'success'.
 */
const scope = (sha: string, at: number, states: Record<string, string>): CommitScope => ({
  sha,
  checks: complete(
    Object.values(states).includes('failure') ? 'failure' : 'success',
    at,
    Object.entries(states).map(([name, state], id) => ({ id, name, appId: 15368, state })),
  ),
  statuses: complete('empty', at),
});

/**
 * Every time is worked out from `at`, so the same `at` gives an equal record: begun 800 ms before,
 * reviewed a minute before, commented on half a minute before.
 */
export function pullRecord(at: number): PullRecord {
  const url = pullUrl(REPO, NUMBER);
  // `as const` keeps 'open' a literal, which a plain string would lose.
  const identity = {
    ...{ repo: REPO, number: NUMBER, url, headSha: HEAD, baseSha: BASE, candidateSha: CANDIDATE },
    state: 'open',
    draft: false,
  } as const;
  // Tied to the head commit, as the comment below is.
  const review = { userId: 1, user: 'maud', url: `${url}#review`, commitId: HEAD };
  const bundle: ActivityBundle = {
    identity,
    startedAt: at - 800,
    observedAt: at,
    head: scope(HEAD, at, { build: 'success', 'old-phones': 'success', 'day-sheet': 'failure' }),
    merge: { state: 'verified', scope: scope(CANDIDATE, at, { build: 'success' }) },
    reviews: complete(
      {
        ...{ known: true, approved: 1, changesRequested: 0 },
        ...{ earlier: 0, dismissed: 0, commented: 0, unknown: 0 },
      },
      at,
      [{ ...review, id: 1, state: 'APPROVED', submittedAt: new Date(at - 60_000).toISOString() }],
    ),
    comments: complete('', at, [
      {
        id: 41,
        user: 'noah',
        url: `${url}#comment`,
        path: 'index.html',
        line: 7,
        commitId: HEAD,
        updatedAt: new Date(at - 30_000).toISOString(),
      },
    ]),
  };
  // The activity's observation and snapshot are one and the same object, so changing one in a test
  // changes the other.
  return {
    id: 'pull',
    url,
    version: 3,
    github: {
      status: 'checked',
      snapshot: {
        ...{ repo: REPO, number: NUMBER, url, state: 'open', draft: false, headSha: HEAD },
        checkedAt: at,
      },
    },
    githubActivity: {
      status: 'observed_current',
      attemptedAt: at,
      identity,
      observation: bundle,
      snapshot: bundle,
    },
  };
}
