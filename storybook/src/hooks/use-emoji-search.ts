import { useEffect, useState } from 'react';
import { emojiData, loadEmojiData } from '#storybook/src/lib/emoji/emoji-data.ts';
import { type FoundEmoji, searchEmoji } from '#storybook/src/lib/emoji/search-emoji.ts';

const NONE: FoundEmoji[] = [];

/** Up to `n` standard emoji for what was typed; the first search loads them. */
export function useEmojiSearch(query: string | null | undefined, n = 8): FoundEmoji[] {
  const [ready, setReady] = useState(() => emojiData() !== undefined);
  const searches = query !== null && query !== undefined;
  useEffect(() => {
    if (!searches || ready) return;
    let wanted = true;
    loadEmojiData().then(
      () => wanted && setReady(true),
      // The next search tries again.
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [searches, ready]);
  return searches && ready ? searchEmoji(query, n) : NONE;
}
