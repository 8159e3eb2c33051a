/*
 * Tells a component whether a CSS media query matches; one `MediaQueryList`, kept while the query
 * stays the same, serves both reading and listening.
 */
import { useMemo, useSyncExternalStore } from 'react';

export function useMediaQuery(query: string): boolean {
  const media = useMemo(() => createMedia(query), [query]);
  return useSyncExternalStore(media.subscribe, media.read);
}

function createMedia(query: string) {
  const list = window.matchMedia(query);
  return {
    read: () => list.matches,
    subscribe(notify: () => void) {
      list.addEventListener('change', notify);
      return () => list.removeEventListener('change', notify);
    },
  };
}
