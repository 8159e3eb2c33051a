import { useEffect, useState } from 'react';
import { emojiData, loadEmojiData } from '#storybook/src/lib/emoji/emoji-data.ts';

/** All standard emoji, which begin to load once somebody `wants` them. */
export function useEmojiData(wants = true) {
  const [data, setData] = useState(emojiData);
  useEffect(() => {
    if (!wants || data) return;
    let isWanted = true;
    loadEmojiData().then(
      (loaded) => isWanted && setData(loaded),
      // The next search tries again.
      () => {},
    );
    return () => {
      isWanted = false;
    };
  }, [wants, data]);
  return data;
}
