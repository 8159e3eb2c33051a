import { useEffect } from 'react';
import type { UnreadSummary } from '#backend/records/unread.ts';
import { rpc } from '#src/lib/backend/link.ts';

type Props = {
  channelId: string | undefined;
  /** Stands while the person reads a channel that still counts as unread. */
  unread: UnreadSummary | undefined;
};

/** Marks a channel read while the person looks at it. */
export function RoomActivity({ channelId, unread }: Props) {
  useEffect(() => {
    if (channelId === undefined || !unread?.all.includes(channelId)) return;
    // A message that came meanwhile makes it unread again, which a new summary tells.
    rpc.unread.markRead({ channelId }).catch(() => {
      // The next summary, or the next look at the channel, tries again.
    });
  }, [channelId, unread]);
  return null;
}
