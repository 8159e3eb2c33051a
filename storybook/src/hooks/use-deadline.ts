import { useMemo, useSyncExternalStore } from 'react';

/** Timers stand still while the computer sleeps. */
const LOOK_AGAIN_MS = 60_000;

/** Whether a time, in milliseconds since the epoch, is still to come. */
export function useDeadline(deadline: number | null | undefined): boolean {
  const watch = useMemo(() => watchDeadline(deadline ?? 0), [deadline]);
  return useSyncExternalStore(watch, () => (deadline ?? 0) > Date.now());
}

const watchDeadline = (deadline: number) => (notify: () => void) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    const left = deadline - Date.now();
    if (left > 0) timer = setTimeout(wait, Math.min(left, LOOK_AGAIN_MS));
    else notify();
  };
  if (deadline > Date.now()) wait();
  return () => clearTimeout(timer);
};
