/*
 * Fetches one page of search results at a time and shows it as cards. Only the page number is kept
 * here; room and query come from outside, and a chosen card is traced back to its hit before it is
 * passed on.
 */
import { useState } from 'react';
import type { SearchHit } from '#backend/records/found-message.ts';
import { parseSearch } from '#common/search/parse-search.ts';
import { useAuthor } from '#src/chat/lines/people.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { cardProps } from '#src/search/card-props.ts';
import { SearchResultsPanel } from '#storybook/src/components/app/finding/search-results-panel.tsx';

type SearchPanelProps = {
  /** A server's id, or "dm:" and a conversation's. */
  room: string;
  query: string;
  onJump: (hit: SearchHit) => void;
  onClose: () => void;
};

/** What a search found, page by page. Give it a new key for another search. */
export function SearchPanel({ room, query, onJump, onClose }: SearchPanelProps) {
  // `pages` remembers the last known count, so the pager needn't fall to 0 while the next page has
  // no data yet.
  const [{ page, pages }, setPage] = useState({ page: 0, pages: 0 });
  const tz = new Intl.DateTimeFormat().resolvedOptions().timeZone;
  const found = useQuery('search.messages', { room, query, page, tz });
  const authorOf = useAuthor();
  const { data } = found;

  return (
    <SearchResultsPanel
      {...useRetry(found)}
      results={
        data && {
          total: data.total,
          hits: data.hits.map((hit) => ({
            id: hit.id,
            ...cardProps(hit, authorOf),
            channel: hit.channel_name,
            thread: hit.in_thread?.name,
          })),
        }
      }
      page={page}
      pages={data?.pages ?? pages}
      words={parseSearch(query).text.split(' ').filter(Boolean)}
      onJump={(id) => {
        // The card knows only an id, and live data may have changed since; an id that is gone does
        // nothing.
        const hit = data?.hits.find((each) => each.id === id);
        if (hit) onJump(hit);
      }}
      onPage={(next) => setPage({ page: next, pages: data?.pages ?? pages })}
      onClose={onClose}
    />
  );
}
