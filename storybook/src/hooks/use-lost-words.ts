import { useEffect, useRef } from 'react';
import { offerHomelessWords } from '#storybook/src/lib/offer-words.ts';

/**
 * For a dialog that people write in: should it go because others took away what it is about, its words
 * are offered. Gives a function that tells whether they are saved or given up.
 */
export function useLostWords(words: string): (settled: boolean) => void {
  const written = useRef(words);
  written.current = words;
  const isSettled = useRef(false);
  useEffect(
    () => () => {
      if (!isSettled.current) offerHomelessWords(written.current);
    },
    [],
  );
  return (settled) => {
    isSettled.current = settled;
  };
}
