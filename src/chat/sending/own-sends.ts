import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { PendingSends } from '#src/chat/sending/pending-sends.ts';

/** Gives each person who signs in sends of their own, and ends them when the account changes. */
export function createOwnSends(
  onAccountChange: (run: () => void) => Release,
  start: () => PendingSends,
) {
  const watchers = createWatchers();
  let own: PendingSends | undefined;

  onAccountChange(() => {
    own?.close();
    own = undefined;
    watchers.notify();
  });

  return {
    subscribe: watchers.add,
    current() {
      own ??= start();
      return own;
    },
  };
}
