import { useRef, useState } from 'react';
import type { Answer } from '#realtime/procedure-types.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { useLostPage } from '#src/projects/use-lost-page.ts';

const PAGE = 30;

export type AttentionList = ReturnType<typeof useAttention>;

/** What waits for the person in their projects. A longer list is live as a whole: none of it goes. */
export function useAttention() {
  const [pages, setPages] = useState(1);
  const query = useQuery('projects.attention', { limit: pages * PAGE });
  const { failed, onRetry } = useRetry(query);
  const { data } = query;
  useLostPage(query, pages, {
    failed: 'Couldn’t load more attention.',
    back: () => setPages(pages - 1),
  });
  const last = useRef<Answer<'projects.attention'> | undefined>(undefined);
  if (data) last.current = data;
  const { items = [], more = false } = last.current ?? {};
  return {
    rows: items,
    more,
    loading: !data && !failed,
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
