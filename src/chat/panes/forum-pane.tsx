/*
 * Shows the posts of a forum, filtered by tags and lengthened page by page. The chosen tags and
 * the limit form the query, and its answer is kept in state, so that the old list can stay while a
 * longer one loads. Each thread is then turned into what the view draws.
 */
import { type ReactNode, useState } from 'react';
import type { ForumPage, ThreadRecord } from '#backend/records/thread.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';
import { type AuthorLook, useAuthor } from '#src/chat/lines/people.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { type ForumPost, ForumView } from '#storybook/src/components/app/forum/forum-view.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';

const PAGE = 50;

type ForumPaneProps = {
  channelId: string;
  header: ReactNode;
  tags: readonly string[];
  activeId?: string | undefined;
  onOpen: (threadId: string) => void;
  onNewPost?: (() => void) | undefined;
};

/** The posts of a forum. A longer list comes while the shorter one still shows. */
export function ForumPane({ channelId, tags, ...props }: ForumPaneProps) {
  const [filter, setFilter] = useState<string[]>([]);
  const [limit, setLimit] = useState(PAGE);
  // Tags that the forum no longer has drop out of the filter. Setting state while rendering ends
  // after one more pass, since the shortened filter then equals `selected`.
  const selected = filter.filter((tag) => tags.includes(tag));
  if (selected.length !== filter.length) {
    setFilter(selected);
    setLimit(PAGE);
  }
  const asked = useQuery('threads.forum', { channelId, tags: selected, limit });
  const failed = asked.status === 'error';
  useKeepTrying(failed, () => void asked.refetch());

  const key = `${selected}`;
  const [kept, setKept] = useState<{ key: string; page: ForumPage }>();
  const { data } = asked;
  // Compared by identity, so the extra render this causes doesn't set it again.
  if (data && kept?.page !== data) setKept({ key, page: data });
  // The kept page stands in only under the same filter: going from 50 to 100 posts keeps the 50 in
  // view, but another tag starts empty.
  const page = data ?? (kept?.key === key ? kept.page : undefined);

  const authorOf = useAuthor();
  return (
    <ForumView
      {...props}
      tags={tags}
      filter={selected}
      onFilterChange={(next) => {
        setFilter(next);
        setLimit(PAGE);
      }}
      posts={page?.posts.flatMap((thread) => postOf(thread, authorOf))}
      failed={failed && <LoadFailedPanel what="posts" />}
      loadingMore={!data && !!page}
      onMore={page && !page.done ? () => data && setLimit(limit + PAGE) : undefined}
    />
  );
}

/** One whose first message was deleted isn't listed. */
function postOf(thread: ThreadRecord, authorOf: AuthorLook): ForumPost[] {
  // Returns a list of one or none, which `flatMap` joins. Without a last reply, the time of
  // creation counts.
  const { id, name: title, tags, starter, count, created_at, last_at, unread, archived } = thread;
  if (!starter) return [];
  return [
    {
      ...{ id, title, tags, unread, archived },
      author: authorOf(starter),
      snippet: snippet(starter.text),
      replies: count,
      at: last_at ?? created_at,
    },
  ];
}
