/** What was seen of a pull request, and when: never more than that. */

/** Code that says why the last reading failed; the client has the words. */
type ReadError = string;

export type PullRequestSnapshot = {
  /** "owner/name" */
  repo: string;
  number: number;
  url: string;
  state: PullState;
  draft: boolean;
  headSha: string;
  checkedAt: number;
};

export type PullState = 'open' | 'closed' | 'merged';

export type PullSnapshotState = {
  /** "checked", or "stale" once the link or the connection has changed. */
  status: string;
  error?: ReadError;
  snapshot?: PullRequestSnapshot;
};

/** What was looked at: another one as soon as any commit of it is another. */
export type BundleIdentity = {
  repo: string;
  number: number;
  url: string;
  headSha: string;
  baseSha: string;
  /** The commit that tries the merge. */
  candidateSha?: string;
  state: PullState;
  draft: boolean;
};

export type PullActivity = {
  /** "observed_current" while nothing else is known. */
  status: string;
  error?: ReadError;
  attemptedAt?: number;
  identity?: BundleIdentity;
  /** The latest, also one with gaps. */
  observation?: ActivityBundle;
  /** The last without gaps. */
  snapshot?: ActivityBundle;
};

export type ActivityBundle = {
  identity: BundleIdentity;
  startedAt: number;
  observedAt: number;
  head: CommitScope;
  merge: {
    /** "verified", "pending", or anything else where it can't be tried. */
    state: string;
    scope?: CommitScope;
    error?: ReadError;
  };
  reviews: ObservedCollection<ReviewSummary, ObservedReview>;
  comments?: ObservedCollection<string, ObservedComment>;
};

export type CommitScope = {
  sha: string;
  checks: ObservedCollection<string, ObservedCheck>;
  statuses: ObservedCollection<string, ObservedStatus>;
};

export type ObservedCollection<Summary, Row> = {
  coverage: 'api_complete' | 'partial' | 'unavailable';
  summary: Summary;
  observedAt: number;
  error?: ReadError;
  rows: Row[];
};

export type ObservedCheck = { id: number; name: string; appId: number; state: string };

export type ObservedStatus = { id: number; context: string; state: string };

type ReviewSummary = {
  known: boolean;
  approved: number;
  changesRequested: number;
  earlier: number;
  dismissed: number;
  commented: number;
  unknown: number;
};

export type ObservedReview = {
  id: number;
  userId: number;
  user: string;
  url: string;
  /** "APPROVED", "COMMENTED", "DISMISSED", "UNKNOWN", or else: changes are wanted. */
  state: string;
  commitId: string;
  submittedAt: string;
};

export type ObservedComment = {
  id: number;
  user: string;
  url: string;
  path: string;
  line?: number;
  commitId: string;
  updatedAt: string;
};
