/** Which panel hangs from the header of which channel. One that is opened elsewhere closes it. */
import { useSyncExternalStore } from 'react';
import { createWatchers } from '#src/lib/watchers.ts';

type HeaderPanel = 'pins' | 'threads' | 'inbox';

const watchers = createWatchers();
let open: { panel: HeaderPanel; channelId: string } | undefined;

export function setHeaderPanel(next: typeof open) {
  open = next;
  watchers.notify();
}

export function useHeaderPanel(panel: HeaderPanel, channelId: string) {
  const isOpen = useSyncExternalStore(
    watchers.add,
    () => open?.panel === panel && open.channelId === channelId,
  );
  return {
    open: isOpen,
    onOpenChange: (next: boolean) => setHeaderPanel(next ? { panel, channelId } : undefined),
  };
}
