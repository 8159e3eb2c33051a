import { useRef, useSyncExternalStore } from 'react';
import type { Release } from '#common/releases.ts';
import { keepEqual } from '#realtime/keep-equal.ts';

/** What `pick` takes of a store's value. Its caller is drawn again only when that part changes. */
export function usePicked<Whole, Part>(
  subscribe: (notify: () => void) => Release,
  get: () => Whole,
  pick: (whole: Whole) => Part,
): Part {
  const last = useRef<Part>(undefined);
  return useSyncExternalStore(subscribe, () => {
    last.current = keepEqual(last.current, pick(get()));
    return last.current;
  });
}
