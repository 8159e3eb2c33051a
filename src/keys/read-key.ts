import { useEffect, useEffectEvent } from 'react';
import { nothingOpen } from '#src/keys/nothing-open.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { shortcuts } from '#weftkit/core/foundation/shortcuts/shortcuts.ts';

/** Escape leads the open conversation back to its newest messages, and reads it. */
export function useReadKey(channelId: string, jumpToPresent: (() => void) | undefined) {
  const read = useEffectEvent(() => {
    jumpToPresent?.();
    rpc.unread.markRead({ channelId }).catch(() => {
      // It stays marked as unread, and the person can see that.
    });
  });
  useEffect(
    () => shortcuts.register('Escape', () => read(), { allowInInput: true, when: nothingOpen }),
    [],
  );
}
