/** Which of the stored evidence still says something of a pull request as it is now. */
import type { ProjectRecord } from '#backend/records/project.ts';
import type { ActivityBundle } from '#backend/records/pull-request.ts';
import { parseGithubPullRequest } from '#common/github-links.ts';

export type PullRecord = Pick<
  ProjectRecord,
  'id' | 'url' | 'version' | 'github' | 'githubActivity'
>;

export type RefreshPull = (
  record: PullRecord,
  isCurrent: () => boolean,
) => Promise<{ version: number }>;

export const FRESH_MS = 300_000;

export const isFresh = (observedAt: number, now: number) => now - observedAt < FRESH_MS;

/** The same fields with the same values, in the same order. */
export const sameIdentity = (one: unknown, other: unknown): boolean =>
  !!one && !!other && JSON.stringify(one) === JSON.stringify(other);

/** What there is to show of a pull request's activity, and how much of it still holds. */
export function judge({ url, githubActivity }: PullRecord, now: number) {
  const { observation: latest, snapshot: complete } = githubActivity ?? {};
  const source = latest ?? complete;
  const target = parseGithubPullRequest(url, source?.identity.repo);
  const matches = !!source && target?.url === source.identity.url;
  const current =
    matches &&
    githubActivity?.status === 'observed_current' &&
    !githubActivity.error &&
    isFresh(source.observedAt, now) &&
    sameIdentity(githubActivity.identity, source.identity);
  const isEarlier =
    !!complete &&
    (latest
      ? latest.observedAt !== complete.observedAt ||
        !sameIdentity(latest.identity, complete.identity)
      : !current);
  return {
    source,
    matches,
    current,
    partial: !!latest && isPartial(latest),
    displayed: latest ?? (current ? complete : undefined),
    earlier: matches && isEarlier ? complete : undefined,
  };
}

function isPartial({ head, merge, reviews }: ActivityBundle): boolean {
  const scopes = [head, ...(merge.scope ? [merge.scope] : [])];
  const all = [reviews, ...scopes.flatMap(({ checks, statuses }) => [checks, statuses])];
  return all.some(({ coverage }) => coverage !== 'api_complete');
}
