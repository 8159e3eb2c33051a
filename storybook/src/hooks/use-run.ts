import { useRef, useState } from 'react';
import { failureWords } from '#storybook/src/lib/failure-words.ts';

/**
 * Does one thing at a time, and keeps what was wrong with the last one.
 *
 * ```tsx
 * const { busy, error, run } = useRun('Couldn’t save. Try again.');
 * <Button disabled={busy} onClick={() => run(save)}>Save</Button>
 * ```
 */
export function useRun(failed: string) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const running = useRef(false);
  return {
    busy,
    error,
    setError,
    /** Tells whether it went through. Another press meanwhile does nothing. */
    async run(work: () => Promise<unknown>, otherwise = failed): Promise<boolean> {
      if (running.current) return false;
      running.current = true;
      setBusy(true);
      setError('');
      try {
        await work();
        return true;
      } catch (failure) {
        setError(failureWords(failure, otherwise));
        return false;
      } finally {
        running.current = false;
        setBusy(false);
      }
    },
  };
}
