import { useSyncExternalStore } from 'react';

const CHECK_MS = 60_000;

function subscribe(notify: () => void) {
  const timer = setInterval(notify, CHECK_MS);
  return () => clearInterval(timer);
}

const startOfDay = () => new Date().setHours(0, 0, 0, 0);

/** When today began: whoever says "Yesterday" is drawn anew at midnight, and only then. */
export const useToday = (): number => useSyncExternalStore(subscribe, startOfDay);
