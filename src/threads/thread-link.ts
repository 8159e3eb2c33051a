/** A link may name a thread beside its channel. The thread opens with it, and goes with it. */
import { useEffect } from 'react';
import { currentPath, go, watchAddress } from '#src/address.ts';
import type { Release } from '#src/lib/releases.ts';
import { readRoute } from '#src/workspace/place-store.ts';
import { setSidePanel, sidePanel } from '#src/workspace/side-panel.ts';

const threadInAddress = () => new URLSearchParams(location.search).get('thread') ?? undefined;

export function ThreadLink() {
  useEffect(followThreadLinks, []);
  return null;
}

function followThreadLinks(): Release {
  let last: string | undefined;
  function follow() {
    const threadId = threadInAddress();
    if (threadId === last) return;
    const before = last;
    last = threadId;
    const { cid: channelId } = readRoute(currentPath());
    const open = sidePanel();
    if (threadId !== undefined && channelId !== undefined) {
      const isOpen = open?.kind === 'thread' && open.threadId === threadId;
      if (!isOpen) setSidePanel({ kind: 'thread', channelId, threadId });
    } else if (open?.kind === 'thread' && open.threadId === before) setSidePanel(undefined);
  }
  follow();
  return watchAddress(follow);
}

/** The address forgets the thread, too, or a reload would open it again. */
export function closeThread() {
  setSidePanel(undefined);
  if (threadInAddress() !== undefined) go(currentPath(), { replace: true });
}
