import { useCallback, useMemo } from 'react';
import { createSignal } from '#common/signal.ts';
import { type CursorFeed, type PresenceCursor, shareCursors } from '#src/cursors/share-cursors.ts';
import { sockets } from '#src/lib/backend/link.ts';
import { syncFlag } from '#src/sync/sync-flags.ts';

/** Where pointers are shared: a server's board of cards, or any other channel. */
export function presenceSurface({ board, channel }: { board?: string; channel?: string }) {
  if (board) return `board:${board}`;
  if (channel && syncFlag('presence.everywhere')) return `channel:${channel}`;
}

/**
 * Shares the pointers over the pane that gets the `ref`. The `feed` tells of the others'; there is
 * none without a surface, or where pointers are switched off.
 */
export function usePresence(surface: string | undefined, botCursor?: CursorFeed) {
  const shared = surface !== undefined && syncFlag('presence.cursors') ? surface : undefined;
  const here = useMemo(() => (shared ? { surface: shared, ...createFeed() } : undefined), [shared]);

  const ref = useCallback(
    (pane: HTMLElement | null) => {
      if (pane && here) return shareCursors({ pane, sockets, botCursor, ...here });
    },
    [here, botCursor],
  );
  return { ref, feed: here?.feed };
}

function createFeed() {
  const { listen, emit } = createSignal<PresenceCursor>();
  const feed: CursorFeed = { subscribe: listen };
  return { feed, emit };
}
