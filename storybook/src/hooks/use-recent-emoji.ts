import { useMemo, useSyncExternalStore } from 'react';
import {
  recentEmoji,
  recentText,
  watchEmojiStorage,
} from '#storybook/src/lib/emoji/emoji-storage.ts';

const QUICK = ['👍', '❤️', '😂', '🎉', '🔥', '👀', '😮', '😢'];

/** The `n` standard emoji that were picked last, filled up with those that people like. */
export function useRecentEmoji(n: number): string[] {
  const stored = useSyncExternalStore(watchEmojiStorage, recentText);
  return useMemo(() => {
    const standard = recentEmoji(stored).filter((emoji) => !emoji.startsWith(':'));
    return [...new Set([...standard, ...QUICK])].slice(0, n);
  }, [stored, n]);
}
