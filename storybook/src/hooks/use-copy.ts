import { useEffect, useState } from 'react';

const SHOWN_MS = 1_500;

/** `copied` is true for a moment after a text has reached the clipboard. */
export function useCopy() {
  const [copies, setCopies] = useState(0);
  useEffect(() => {
    if (!copies) return;
    const timer = setTimeout(() => setCopies(0), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [copies]);

  const copy = async (text: string) => {
    try {
      await navigator.clipboard.writeText(text);
      setCopies((count) => count + 1);
    } catch {
      // The button doesn't say that it worked; the text can still be selected.
    }
  };
  return { copied: copies > 0, copy };
}
