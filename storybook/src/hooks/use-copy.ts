import { useEffect, useState } from 'react';
import { copyText } from '#storybook/src/lib/copy-text.ts';

const SHOWN_MS = 1_500;

/** `copied` is true for a moment after a text has reached the clipboard, `failed` until the next try. */
export function useCopy(write: (text: string) => Promise<unknown> = copyText) {
  const [copies, setCopies] = useState(0);
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    if (!copies) return;
    const timer = setTimeout(() => setCopies(0), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [copies]);

  const copy = async (text: string) => {
    try {
      await write(text);
      setFailed(false);
      setCopies((count) => count + 1);
    } catch {
      setFailed(true);
    }
  };
  return { copied: copies > 0, failed, copy };
}
