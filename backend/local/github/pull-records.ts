/** Pull requests among the records of a project. */
import { keepPull, observePull, type Seen } from '#backend/local/github/observe-pull.ts';
import { reachedRepositories } from '#backend/local/github/project-repositories.ts';
import type { BotBranch } from '#backend/local/github/tables.ts';
import { requireProject } from '#backend/local/projects/rights.ts';
import type { WorkRecord } from '#backend/local/projects/tables.ts';
import { patchRecord, recordsOf } from '#backend/local/projects/work-records.ts';
import type { Backend, Call } from '#backend/local/shared/backend.ts';
import { notFound, Refusal } from '#backend/local/shared/refusal.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { PullRequestSnapshot } from '#backend/records/pull-request.ts';
import { targetOf } from '#common/github-links.ts';

/**
 * Looks at the pull request first, outside `records.together`, and writes down the outcome
 * afterwards. A refusal while looking is an outcome too: it is stored on the record and the call
 * itself succeeds.
 */
export const pullProcedures: Router<'projects'> = {
  refreshPullRequestActivity: {
    async waits({ groupId, recordId, expectedVersion }, call) {
      const { url, version } = requirePull(call, groupId, recordId);
      // The version is compared only before the look. Afterwards only the link has to be the same,
      // so another edit made meanwhile doesn't throw away what was seen.
      if (version !== expectedVersion) {
        throw new Refusal(
          409,
          'RECORD_CHANGED',
          'Somebody has changed this pull request meanwhile.',
        );
      }
      const attemptedAt = call.now();
      // Gives either what was seen or, through `codeOf`, the code of a refusal as a string; the
      // type tells them apart below.
      const found = await look(call, groupId, url).catch(codeOf);
      call.records.together(() => {
        // What was seen belongs to the link that it had then.
        if (requirePull(call, groupId, recordId).url !== url) throw notFound('pull request');
        if (typeof found === 'string') noteFailure(call, recordId, found, attemptedAt);
        else noteSeen(call, recordId, found, attemptedAt);
      });
    },
  },
};

function requirePull(call: Call, groupId: string, recordId: string): WorkRecord {
  requireProject(call, groupId);
  const record = call.tables.work.get(recordId);
  // A record of another project or of another kind gets the same answer as one that doesn't exist.
  if (record?.group_id !== groupId || record.kind !== 'pull_request') {
    throw notFound('pull request');
  }
  return record;
}

const refused = (code: string) => new Refusal(409, code, 'It can’t be read.');

async function look(backend: Backend, groupId: string, url = ''): Promise<Seen> {
  const target = targetOf(url);
  if (!target) throw refused('unsupported_url');
  const { tables, repositories, now } = backend;
  // Checked before the pull request or its repository is looked up, so a link to a repository out
  // of reach gives `connection_required` whether or not such a pull request is known.
  const isReached = reachedRepositories(tables, groupId).some(
    (name) => name.toLowerCase() === target.repo,
  );
  if (!isReached) throw refused('connection_required');
  const pull = tables.pulls.get(target.url);
  const repository = await repositories.find(target.repo);
  if (!pull || !repository) throw refused('not_found');
  const seen = await observePull(repository, pull, now);
  // The ref is moved to the head just seen before the caller writes anything down, so the record
  // doesn't come to name a head that was not kept.
  await keepPull(repository, seen.pull);
  return seen;
}

/** The open pull request of a branch. */
export const openPull = (
  { tables }: Backend,
  groupId: string,
  branch: BotBranch | undefined,
): WorkRecord | undefined =>
  recordsOf(tables, groupId).find(({ kind, status, url = '' }) => {
    const pull = kind === 'pull_request' && status === 'open' ? tables.pulls.get(url) : undefined;
    // Without a branch nothing matches. Repository and branch name must both be equal, as the same
    // name may exist in two repositories.
    return branch && pull?.repo === branch.repo && pull.branch === branch.name;
  });

/** It shows what was done to its branch. */
export async function refreshPull(
  backend: Backend,
  groupId: string,
  branch: BotBranch | undefined,
) {
  const { tables, records, repositories, now } = backend;
  const { id = '', url = '' } = openPull(backend, groupId, branch) ?? {};
  const pull = tables.pulls.get(url);
  const path = pull && (await repositories.find(pull.repo));
  // Having no open pull request, no repository or one already merged is no error here. A refusal
  // from `observePull`, however, goes on to the caller and is not noted on the record.
  if (!path || pull.merged_at) return;
  const attemptedAt = now();
  const seen = await observePull(path, pull, now);
  await keepPull(path, seen.pull);
  records.together(() => {
    // The record may have been removed while the repository was being read.
    if (tables.work.has(id)) noteSeen(backend, id, seen, attemptedAt);
  });
}

/** The client has words for these codes. */
function codeOf(failure: unknown): string {
  // Only refusals become codes that are stored. Any other failure is thrown on, so that it isn't
  // shown as a state of the pull request.
  if (!(failure instanceof Refusal)) throw failure;
  // Only the code is kept on the record, so the cause is logged here or lost.
  if (failure.cause) console.error('[backend]', failure.cause);
  return failure.code === 'NOT_FOUND' ? 'not_found' : failure.code.toLowerCase();
}

function noteFailure(backend: Backend, recordId: string, error: string, attemptedAt: number) {
  const { github, githubActivity } = backend.tables.work.get(recordId) ?? {};
  // A later attempt has already been noted, and an older failure must not cover it. A record
  // without any attempt counts as 0.
  if ((githubActivity?.attemptedAt ?? 0) > attemptedAt) return;
  // What was seen before is spread in and stays readable; it is only marked as no longer
  // confirmed.
  patchRecord(backend, recordId, {
    github: { ...github, status: 'stale', error },
    githubActivity: { ...githubActivity, status: 'unconfirmed', error, attemptedAt },
  });
}

/**
 * Writes one look to two places: the row in `pulls`, which the next look starts from, and the
 * record that people see. Call it inside `records.together` where others may read in between.
 */
export function noteSeen(
  backend: Backend,
  recordId: string,
  { pull, bundle }: Seen,
  attemptedAt: number,
) {
  const { identity, observedAt, startedAt } = bundle;
  const before = backend.tables.work.get(recordId)?.githubActivity;
  // Somebody else has looked later, and was quicker.
  const last = before?.error ? before.attemptedAt : before?.observation?.startedAt;
  // Looks are ordered by when they began, not by when they ended. If one began at 100 and another
  // at 120 was noted first, the one from 100 is dropped. After a failure the time of that attempt
  // counts, as the observation still held is older.
  if (last && last > startedAt) return;
  const { repo, number, url, state, draft, headSha } = identity;
  const snapshot: PullRequestSnapshot = {
    ...{ repo, number, url, state, draft, headSha },
    checkedAt: observedAt,
  };
  const { pulls } = backend.tables;
  // The failure remembered from earlier looks, if there is one. A head that failed at 100 and
  // fails again at 200 keeps 100; another head failing at 200 gets 200.
  const known = pulls.get(url)?.failed;
  // Not so when the commits could not be read. `observation` then tells of this look, while
  // `snapshot` keeps the last whole one.
  const isWhole = bundle.head.checks.coverage === 'api_complete';
  const fails = bundle.head.checks.summary === 'failure';
  // Looked at again, it is no news.
  const failed = known?.head === headSha ? known : { head: headSha, at: observedAt };
  // A check that doesn't fail clears the remembered failure, so the same head failing later counts
  // as new.
  pulls.set(url, { ...pull, failed: fails ? failed : undefined });
  // `github` and `githubActivity` are built anew and not spread from before, so an error from an
  // earlier attempt isn't carried along.
  patchRecord(backend, recordId, {
    status: state,
    revision: headSha,
    github: { status: 'checked', snapshot },
    githubActivity: {
      status: 'observed_current',
      attemptedAt,
      identity,
      observation: bundle,
      ...(isWhole ? { snapshot: bundle } : before?.snapshot && { snapshot: before.snapshot }),
    },
  });
}
