/*
 * Follows the browser's `navigator.onLine` flag, drawing a component anew when an `online` or
 * `offline` event finds the flag changed.
 */
import { useSyncExternalStore } from 'react';

function subscribe(notify: () => void) {
  window.addEventListener('online', notify);
  window.addEventListener('offline', notify);
  return () => {
    window.removeEventListener('online', notify);
    window.removeEventListener('offline', notify);
  };
}

/** Whether the system has a network. */
export const useBrowserOnline = () => useSyncExternalStore(subscribe, () => navigator.onLine);
