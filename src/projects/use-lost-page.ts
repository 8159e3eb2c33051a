import { useEffect, useEffectEvent, useRef } from 'react';
import { sayError } from '#src/lib/backend/failures.ts';
import type { QueryResult } from '#src/lib/backend/use-query.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** For a live list that somebody made longer: where that fails, it is told, and `back` makes it shorter. */
export function useLostPage(
  { data, error }: Pick<QueryResult<unknown>, 'data' | 'error'>,
  pages: number,
  { failed, back }: { failed: string; back: () => void },
) {
  const lost = pages > 1 && !data ? error : undefined;
  const told = useRef<Error>(undefined);
  const tell = useEffectEvent((failure: Error) => {
    // Whoever tries again finds it there until the next answer comes.
    if (failure === told.current) return;
    told.current = failure;
    toast.error(sayError(failure, failed));
    back();
  });
  useEffect(() => {
    if (lost) tell(lost);
  }, [lost]);
}
