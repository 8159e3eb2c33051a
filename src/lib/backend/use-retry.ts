import type { QueryResult } from '#src/lib/backend/use-query.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';

type Tried = Pick<QueryResult<unknown>, 'status' | 'fetching' | 'refetch'>;

/** For a screen that is made of several answers: asks again for those that failed, until they come. */
export function useRetry(...queries: readonly Tried[]) {
  const failed = queries.filter(({ status }) => status === 'error');
  const onRetry = () => {
    for (const { refetch } of failed) void refetch();
  };
  useKeepTrying(failed.length > 0, onRetry);
  return {
    failed: failed.length > 0,
    retrying: failed.some(({ fetching }) => fetching),
    onRetry,
  };
}
