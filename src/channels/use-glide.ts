import { useEffect, useRef } from 'react';

const AT_ONCE = { layout: { type: false } } as const;

/**
 * How the items of a list reach new places. They glide when they are put in another order. Where
 * others come or go they move at once, as the headings between them do: these would be drawn over.
 */
export function useGlide(ids: readonly string[]) {
  const before = useRef(ids);
  useEffect(() => {
    before.current = ids;
  });
  const isOrdered =
    before.current.join() !== ids.join() &&
    before.current.toSorted().join() === ids.toSorted().join();
  return isOrdered ? undefined : AT_ONCE;
}
