import { useEffect, useRef } from 'react';

/** Brings the row of what is open into view, however it was opened. */
export function useRowInView(open: boolean) {
  const row = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (open) row.current?.scrollIntoView({ block: 'nearest' });
  }, [open]);
  return row;
}
