import { useSyncExternalStore } from 'react';

/** Whether anybody can see the page. */
export function usePageVisible(): boolean {
  return useSyncExternalStore(watchVisibility, isVisible);
}

const isVisible = () => document.visibilityState === 'visible';

function watchVisibility(notify: () => void) {
  document.addEventListener('visibilitychange', notify);
  return () => document.removeEventListener('visibilitychange', notify);
}
