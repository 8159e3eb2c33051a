import { useEmojiData } from '#storybook/src/hooks/use-emoji-data.ts';
import { type FoundEmoji, searchEmoji } from '#storybook/src/lib/emoji/search-emoji.ts';

const NONE: FoundEmoji[] = [];

/** Up to `n` standard emoji for what was typed; the first search loads them. */
export function useEmojiSearch(query: string | null | undefined, n = 8): FoundEmoji[] {
  const searches = query !== null && query !== undefined;
  const isReady = useEmojiData(searches) !== undefined;
  return searches && isReady ? searchEmoji(query, n) : NONE;
}
