import { useEffect, useState } from 'react';

/** A minimised window that is closed comes up for a moment, which is no look at it. */
const GLANCE_MS = 300;

const isVisible = () => document.visibilityState === 'visible';

/** Whether anybody can see the page. */
export function usePageVisible(): boolean {
  const [visible, setVisible] = useState(isVisible);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const look = () => {
      clearTimeout(timer);
      if (isVisible()) timer = setTimeout(setVisible, GLANCE_MS, true);
      else setVisible(false);
    };
    look();
    document.addEventListener('visibilitychange', look);
    return () => {
      clearTimeout(timer);
      document.removeEventListener('visibilitychange', look);
    };
  }, []);
  return visible;
}
