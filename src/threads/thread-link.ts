/** A link may name a thread beside its channel. The thread opens with it, and goes with it. */
import { useEffect } from 'react';
import { createReleases, type Release } from '#common/releases.ts';
import { threadIn } from '#common/texts/chat-dialect/channel-link.ts';
import { currentPath, go, watchAddress } from '#src/address.ts';
import { readRoute } from '#src/workspace/place-store.ts';
import { setSidePanel, sidePanel, watchSidePanel } from '#src/workspace/side-panel.ts';

const threadInAddress = () => threadIn(location.search);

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
  /** The address forgets a thread that was closed, or a reload would open it again. */
  function forget() {
    const open = sidePanel();
    if (last === undefined || (open?.kind === 'thread' && open.threadId === last)) return;
    if (threadInAddress() !== last) return;
    const query = new URLSearchParams(location.search);
    query.delete('thread');
    go(`${currentPath()}?${query}`, { replace: true });
  }
  const releases = createReleases();
  releases.add(watchAddress(follow));
  releases.add(watchSidePanel(forget));
  follow();
  return releases.release;
}
