import { useMemo, useSyncExternalStore } from 'react';

/** The time, read again every `period` milliseconds; it stands still while `on` is false. */
export function useNow(period: number, on = true): number {
  const clock = useMemo(() => createClock(period, on), [period, on]);
  return useSyncExternalStore(clock.subscribe, clock.read);
}

function createClock(period: number, on: boolean) {
  let now = Date.now();
  return {
    read: () => now,
    subscribe(notify: () => void) {
      if (!on) return () => {};
      const timer = setInterval(() => {
        now = Date.now();
        notify();
      }, period);
      return () => clearInterval(timer);
    },
  };
}
