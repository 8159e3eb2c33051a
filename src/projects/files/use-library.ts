import { useDeferredValue, useRef, useState } from 'react';
import type { LibraryFile } from '#backend/records/project.ts';
import type { Input } from '#realtime/procedure-types.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useLostPage } from '#src/projects/use-lost-page.ts';

const PAGE = 50;

export type LibrarySort = 'newest' | 'name' | 'size';
export type LibrarySource = 'all' | 'person' | 'bot';

type Shown = { files: LibraryFile[]; more: boolean };

/**
 * The files of a project as somebody looks for them. "Show more" makes the list longer: all of it
 * stays live, and none of it goes when something new comes.
 */
export function useLibrary(groupId: string, enabled: boolean) {
  const [text, setText] = useState('');
  const [sort, setSort] = useState<LibrarySort>('newest');
  const [source, setSource] = useState<LibrarySource>('all');
  const search = useDeferredValue(text.trim());
  const key = [search, sort, source].join('\n');
  const [longer, setLonger] = useState({ key, pages: 1 });
  const pages = longer.key === key ? longer.pages : 1;

  const input: Input<'projects.files'> = {
    ...{ groupId, sort, limit: pages * PAGE },
    ...(search && { search }),
    ...(source !== 'all' && { source }),
  };
  const query = useQuery('projects.files', input, { enabled });
  useLostPage(query, pages, {
    failed: 'Couldn’t load more files.',
    back: () => setLonger({ key, pages: pages - 1 }),
  });
  const { data, status, refetch, fetching } = query;
  // A longer list is another answer: until it comes, the shorter one shows.
  const last = useRef<{ key: string; shown: Shown } | undefined>(undefined);
  if (data) last.current = { key, shown: data };
  const shown = data ?? (last.current?.key === key ? last.current.shown : undefined);

  return {
    ...{ text, setText, sort, setSort, source, setSource },
    shown,
    isNarrowed: !!search || source !== 'all',
    failed: status === 'error',
    retry: { status, refetch, fetching },
    isLengthening: pages > 1 && !data,
    showMore: () => setLonger({ key, pages: pages + 1 }),
  };
}
