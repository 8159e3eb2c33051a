import { useEffect, useState } from 'react';

/** A minimised window that is closed comes up for a moment, which is no look at it. */
const GLANCE_MS = 300;

/** Whether the person has the page before their eyes. Behind another program it shows, and nobody looks. */
export const isPageSeen = () => document.visibilityState === 'visible' && document.hasFocus();

export function usePageSeen(): boolean {
  const [seen, setSeen] = useState(isPageSeen);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      clearTimeout(timer);
      if (!isPageSeen()) setSeen(false);
      // Also when it isn't: a frame inside the page has the focus a little after the page lost it.
      timer = setTimeout(() => setSeen(isPageSeen()), GLANCE_MS);
    };
    look();
    document.addEventListener('visibilitychange', look);
    addEventListener('focus', look);
    addEventListener('blur', look);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', look);
      removeEventListener('focus', look);
      removeEventListener('blur', look);
    };
  }, []);
  return seen;
}
