import { useRef, useState } from 'react';

/** Which rows of a pane are picked. A range goes over them as they stand in the page. */
export function useSelection(pane: { current: Element | null }) {
  const [picked, setPicked] = useState<readonly string[]>([]);
  const anchor = useRef<string>(undefined);
  const newest = useRef(picked);
  newest.current = picked;

  function set(next: readonly string[]) {
    newest.current = next;
    setPicked(next);
  }

  return {
    picked,
    pick(id: string, range: boolean) {
      const now = newest.current;
      const rows = pane.current?.querySelectorAll<HTMLElement>('[data-ticket]') ?? [];
      const order = Array.from(rows, (row) => row.dataset.ticket ?? '');
      const from = anchor.current === undefined ? -1 : order.indexOf(anchor.current);
      const to = order.indexOf(id);
      if (range && from >= 0 && to >= 0) {
        const between = order.slice(Math.min(from, to), Math.max(from, to) + 1);
        set([...new Set([...now, ...between])]);
      } else set(now.includes(id) ? now.filter((other) => other !== id) : [...now, id]);
      anchor.current = id;
    },
    /** Picks these alone. Tells whether that changes anything. */
    reset(next: readonly string[] = []): boolean {
      const changes = newest.current.length > 0 || next.length > 0;
      anchor.current = undefined;
      set(next);
      return changes;
    },
  };
}
