import { useEffect, useState } from 'react';

const SLOW_MS = 4_000;

/** Whether what the caller waits for takes longer than people are used to. */
export function useSlow(): boolean {
  const [slow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), SLOW_MS);
    return () => clearTimeout(timer);
  }, []);
  return slow;
}
