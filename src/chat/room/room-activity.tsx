import { useEffect, useState } from 'react';
import type { UnreadSummary } from '#backend/records/unread.ts';
import { createPacedMarks } from '#src/chat/room/paced-marks.ts';
import { rpc } from '#src/lib/backend/link.ts';

type Props = {
  channelId: string | undefined;
  /** Stands while the person reads a channel that still counts as unread. */
  unread: UnreadSummary | undefined;
};

/** Marks a channel read while the person looks at it. */
export function RoomActivity({ channelId, unread }: Props) {
  const [marks] = useState(() => createPacedMarks(markRead));
  // biome-ignore lint/correctness/useExhaustiveDependencies: another channel is what leaves this one
  useEffect(() => marks.leave, [marks, channelId]);
  useEffect(() => {
    // A message that came meanwhile makes it unread again, which a new summary tells.
    if (channelId !== undefined && unread?.all.includes(channelId)) marks.read(channelId);
    else marks.drop();
  }, [marks, channelId, unread]);
  return null;
}

const markRead = (channelId: string) =>
  void rpc.unread.markRead({ channelId }).catch(() => {
    // The next summary, or the next look at the channel, tries again.
  });
