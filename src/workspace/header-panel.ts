/** Which panel hangs from the header of which channel. It closes with the channel, or for another one. */
import { useEffect, useSyncExternalStore } from 'react';
import { createWatchers } from '#common/watchers.ts';

type HeaderPanel = 'pins' | 'threads' | 'inbox';

const watchers = createWatchers();
let open: { panel: HeaderPanel; channelId: string } | undefined;

export function setHeaderPanel(next: typeof open) {
  open = next;
  watchers.notify();
}

const isOpenAt = (panel: HeaderPanel, channelId: string) =>
  open?.panel === panel && open.channelId === channelId;

export function useHeaderPanel(panel: HeaderPanel, channelId: string) {
  const isOpen = useSyncExternalStore(watchers.add, () => isOpenAt(panel, channelId));
  // Whoever comes back by keyboard goes on writing, and would find themselves in the panel.
  useEffect(
    () => () => {
      if (isOpenAt(panel, channelId)) setHeaderPanel(undefined);
    },
    [panel, channelId],
  );
  return {
    open: isOpen,
    onOpenChange: (next: boolean) => setHeaderPanel(next ? { panel, channelId } : undefined),
  };
}
