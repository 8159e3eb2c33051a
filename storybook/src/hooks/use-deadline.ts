import { useMemo, useSyncExternalStore } from 'react';

/** Browsers fire longer timers at once. */
const LONGEST_MS = 2 ** 31 - 1;

/** Whether a time, in milliseconds since the epoch, is still to come. */
export function useDeadline(deadline: number | null | undefined): boolean {
  const watch = useMemo(() => watchDeadline(deadline ?? 0), [deadline]);
  return useSyncExternalStore(watch, () => (deadline ?? 0) > Date.now());
}

const watchDeadline = (deadline: number) => (notify: () => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    const left = deadline - Date.now();
    if (left > 0) timer = setTimeout(wait, Math.min(left, LONGEST_MS));
    else notify();
  };
  if (deadline > Date.now()) wait();
  return () => clearTimeout(timer);
};
