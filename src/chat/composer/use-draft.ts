import { useCallback, useEffect, useRef, useState } from 'react';
import { getDraft, onDrafts, saveDraft } from '#src/drafts/drafts.ts';

/**
 * What stands in a channel's composer, and the way to change it.
 *
 * It is its draft, but for blanks alone, which are no draft. What others put there shows at once.
 */
export function useDraft(channelId: string) {
  const [text, setText] = useState(() => getDraft(channelId));
  const newest = useRef(text);

  const write = useCallback(
    (next: string) => {
      newest.current = next;
      setText(next);
      saveDraft(channelId, next);
    },
    [channelId],
  );
  useEffect(() => {
    const look = () => {
      const saved = getDraft(channelId);
      const own = newest.current.trim() ? newest.current : '';
      if (saved === own) return;
      newest.current = saved;
      setText(saved);
    };
    look();
    return onDrafts(look);
  }, [channelId]);
  return [text, write] as const;
}
