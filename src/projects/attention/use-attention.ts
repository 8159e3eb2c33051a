import { useEffect, useRef, useState } from 'react';
import type { Answer } from '#realtime/procedure-types.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { toast } from '#storybook/src/lib/toast.ts';

const PAGE = 30;

export type AttentionList = ReturnType<typeof useAttention>;

/** What waits for the person in their projects. A longer list is live as a whole: none of it goes. */
export function useAttention() {
  const [pages, setPages] = useState(1);
  const query = useQuery('projects.attention', { limit: pages * PAGE });
  const { failed, onRetry } = useRetry(query);
  const { error } = query;
  const isLongerLost = pages > 1 && !query.data && !!error;
  useEffect(() => {
    if (!isLongerLost) return;
    toast.error(sayError(error, 'Couldn’t load more attention.'));
    // What was there stays, and so does the way to more.
    setPages((count) => count - 1);
  }, [isLongerLost, error]);
  const last = useRef<Answer<'projects.attention'> | undefined>(undefined);
  if (query.data) last.current = query.data;
  const { items = [], more = false } = last.current ?? {};
  return {
    rows: items,
    more,
    loading: !query.data && !failed,
    failed,
    loadMore: () => setPages(pages + 1),
    reload: onRetry,
  };
}

/** What the dot on the inbox says of it. */
export const useAttentionNews = (): string | undefined => {
  const { data } = useQuery(
    'projects.attention',
    { limit: PAGE },
    { pick: ({ items }) => items.some(({ seen }) => !seen) },
  );
  return data ? 'New project attention' : undefined;
};
