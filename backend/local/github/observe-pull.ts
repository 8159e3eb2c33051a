/** Looks at a pull request: where its branches stand, whether they merge, and what a check says. */
import {
  type Branches,
  branchesOf,
  moveRef,
  withObjects,
} from '#backend/local/github/read-repository.ts';
import type { PullRow } from '#backend/local/github/tables.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type {
  ActivityBundle,
  CommitScope,
  ObservedCollection,
  PullState,
} from '#backend/records/pull-request.ts';
import { pullUrl } from '#common/github-links.ts';

/** The only check that there is without GitHub. */
const CHECK = { id: 1, name: 'git diff --check', appId: 1 };

export type Seen = { pull: PullRow; bundle: ActivityBundle };

/** Nobody reviews or comments where there is no GitHub: that is all there is to know of it. */
const complete = <Summary, Row>(
  summary: Summary,
  observedAt: number,
  rows: Row[] = [],
): ObservedCollection<Summary, Row> => ({
  coverage: 'api_complete',
  summary,
  observedAt,
  rows,
});

/** How often it looks again where somebody pushes meanwhile. */
const MOST_LOOKS = 3;

export async function observePull(
  repository: string,
  pull: PullRow,
  now: () => number,
): Promise<Seen> {
  for (let looks = 0; looks < MOST_LOOKS; looks++) {
    const before = await branchesOf(repository);
    const seen = await lookOnce(repository, before, pull, now);
    const { heads } = pull.merged_at ? before : await branchesOf(repository);
    const isStill = (name: string) => heads.get(name) === before.heads.get(name);
    if (isStill(pull.branch) && isStill(seen.pull.into)) return seen;
  }
  throw new Refusal(409, 'changed', 'Somebody goes on pushing to it.');
}

/** Its commits stay, also once the branch is deleted and somebody clears the repository. */
export const keepPull = (repository: string, { number, head }: PullRow) =>
  moveRef(repository, { name: `refs/pull/${number}/head`, to: head });

async function lookOnce(
  repository: string,
  { heads, main = '' }: Branches,
  pull: PullRow,
  now: () => number,
): Promise<Seen> {
  const startedAt = now();
  // What people merge into may have another name by now.
  const into = heads.has(pull.into) ? pull.into : main;
  const base = pull.merged_at ?? heads.get(into);
  if (!base) throw notFound('branch');
  return withObjects(repository, async (objects) => {
    const { repo, number } = pull;
    const branch = pull.merged_at ? undefined : heads.get(pull.branch);
    const isLeft = (await objects.read([pull.head]))[0] !== undefined;
    // Once closed, it opens again with its own commits alone: others may use the name for something else.
    const isAnother =
      branch && pull.is_closed && !(isLeft && (await objects.isPartOf(pull.head, branch)));
    const own = isAnother ? undefined : branch;
    const head = own ?? pull.head;
    const isThere = isLeft || own !== undefined;
    const isMerged = !!pull.merged_at || (isThere && (await objects.isPartOf(head, base)));
    const state: PullState = isMerged ? 'merged' : own ? 'open' : 'closed';
    const met = isMerged ? pull.fork : isThere ? await objects.forkOf(head, base) : undefined;
    const fork = met ?? base;
    const merged =
      state === 'open' && met
        ? await objects.merge({ base: met, ours: base, theirs: head })
        : undefined;
    const candidate =
      merged && !merged.clashes.length
        ? await objects.testMerge(base, head, merged.tree)
        : undefined;
    const scopeOf = async (sha: string, before: string): Promise<CommitScope> => {
      const result = (await objects.isClean(before, sha)) ? 'success' : 'failure';
      return {
        sha,
        checks: complete(result, now(), [{ ...CHECK, state: result }]),
        statuses: complete('empty', now()),
      };
    };
    const scopes = {
      head: isThere ? await scopeOf(head, fork) : unread(head, now()),
      merge: candidate ? await scopeOf(candidate, base) : undefined,
    };
    const observedAt = now();
    return {
      pull: {
        ...{ ...pull, into, head, fork, is_closed: state === 'closed' },
        ...(isMerged && { merged_at: base }),
      },
      bundle: {
        identity: {
          repo,
          number,
          url: pullUrl(repo, number),
          headSha: head,
          baseSha: base,
          ...(candidate && { candidateSha: candidate }),
          state,
          draft: false,
        },
        startedAt,
        observedAt,
        head: scopes.head,
        merge: scopes.merge ? { state: 'verified', scope: scopes.merge } : { state: 'unavailable' },
        reviews: complete(NO_REVIEWS, observedAt),
        comments: complete('empty', observedAt),
      },
    };
  });
}

/** Its commits were cleared away before anybody kept them. */
function unread(sha: string, observedAt: number): CommitScope {
  const none = { coverage: 'unavailable', summary: 'unknown', observedAt, rows: [] } as const;
  return { sha, checks: { ...none, rows: [] }, statuses: { ...none, rows: [] } };
}

const NO_REVIEWS = {
  known: true,
  ...{ approved: 0, changesRequested: 0, earlier: 0, dismissed: 0, commented: 0, unknown: 0 },
};
