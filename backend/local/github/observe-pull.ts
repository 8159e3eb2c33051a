/** Looks at a pull request: where its branches stand, whether they merge, and what a check says. */
import { branchesOf, withObjects } from '#backend/local/github/read-repository.ts';
import type { PullRow } from '#backend/local/github/tables.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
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

export async function observePull(
  repository: string,
  pull: PullRow,
  now: () => number,
): Promise<Seen> {
  const startedAt = now();
  // Both at one moment, so that they belong together.
  const { heads } = await branchesOf(repository);
  const head = (!pull.merged_at && heads.get(pull.branch)) || pull.head;
  const base = pull.merged_at ?? heads.get(pull.into);
  if (!base) throw notFound('branch');
  return withObjects(repository, async (objects) => {
    const isMerged = !!pull.merged_at || (await objects.isPartOf(head, base));
    const state: PullState = isMerged ? 'merged' : heads.has(pull.branch) ? 'open' : 'closed';
    const fork = isMerged ? pull.fork : ((await objects.forkOf(head, base)) ?? base);
    const candidate = state === 'open' ? await objects.merge(base, head) : undefined;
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
