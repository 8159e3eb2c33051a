/** Looks at a pull request: where its branches stand, whether they merge, and what a check says. */
import { branchesOf, moveRef, withObjects } from '#backend/local/github/read-repository.ts';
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
    const seen = await lookOnce(repository, pull, now);
    const { heads } = await branchesOf(repository);
    const { headSha, baseSha, state } = seen.bundle.identity;
    const isStill = state === 'open' ? heads.get(pull.branch) === headSha : true;
    if (pull.merged_at || (isStill && heads.get(pull.into) === baseSha)) return seen;
  }
  throw new Refusal(409, 'changed', 'Somebody goes on pushing to it.');
}

/** Its commits stay, also once the branch is deleted and somebody clears the repository. */
export const keepPull = (repository: string, { number, head }: PullRow) =>
  moveRef(repository, { name: `refs/pull/${number}/head`, to: head });

async function lookOnce(repository: string, pull: PullRow, now: () => number): Promise<Seen> {
  const startedAt = now();
  // Both at one moment, so that they belong together.
  const { heads } = await branchesOf(repository);
  const head = (!pull.merged_at && heads.get(pull.branch)) || pull.head;
  const base = pull.merged_at ?? heads.get(pull.into);
  if (!base) throw notFound('branch');
  return withObjects(repository, async (objects) => {
    const isMerged = !!pull.merged_at || (await objects.isPartOf(head, base));
    const state: PullState = isMerged ? 'merged' : heads.has(pull.branch) ? 'open' : 'closed';
    const met = isMerged ? pull.fork : await objects.forkOf(head, base);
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
      head: await scopeOf(head, fork),
      merge: candidate ? await scopeOf(candidate, base) : undefined,
    };
    const { repo, number } = pull;
    const observedAt = now();
    return {
      pull: { ...pull, head, fork, ...(isMerged && { merged_at: base }) },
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

const NO_REVIEWS = {
  known: true,
  ...{ approved: 0, changesRequested: 0, earlier: 0, dismissed: 0, commented: 0, unknown: 0 },
};
