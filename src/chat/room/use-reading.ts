import { useEffect, useState } from 'react';
import { watchFreshAnswer } from '#src/chat/room/fresh-answer.ts';
import { nextHold, type UnreadHold } from '#src/chat/room/unread-hold.ts';
import { live, rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';

type ReadingOptions = {
  channelId: string | undefined;
  /** How many messages its newest page has, also while an older one shows. */
  size: number;
  /** The person has the channel's newest message before their eyes. */
  atPresent: boolean;
  readOnView: boolean;
};

const NO_CHANNELS: readonly string[] = [];

/** What the person has read of a channel, and what waits for them in the others. */
export function useReading({ channelId, size, atPresent, readOnView }: ReadingOptions) {
  const { data: summary } = useQuery('unread.list');
  const opened = useOpened(channelId, size);
  const unreadHere = channelId !== undefined && !!summary?.all.includes(channelId);

  const [holding, setHolding] = useState<UnreadHold>();
  const hold = nextHold(holding, channelId, unreadHere);
  if (hold !== holding) setHolding(hold);

  const reading = atPresent && !hold;
  const channels = summary?.channels ?? NO_CHANNELS;

  return {
    /** When the first message was written that was unread as the channel opened. */
    unreadFrom: opened?.unreadFrom ?? null,

    unread:
      reading && channelId !== undefined && channels.includes(channelId)
        ? channels.filter((id) => id !== channelId)
        : channels,

    /** What tells that the channel is unread while the person reads it. */
    toMark: reading && readOnView && unreadHere && opened ? summary : undefined,

    /** The channel stays unread from this message on while the person keeps looking at it. */
    async markUnread(messageId: string) {
      if (channelId === undefined) return;
      const begun = { channelId, marked: false, seen: false };
      setHolding(begun);
      try {
        await rpc.unread.markUnread({ messageId });
      } catch (error) {
        setHolding((now) => (now?.channelId === channelId ? undefined : now));
        throw error;
      }
      await live.query('unread.list').refetch();
      setHolding((now) => (now === begun ? { ...begun, marked: true } : now));
    },
  };
}

type Opened = { channelId: string; unreadFrom: number | null };

/** Where the unread messages began as the channel opened. Reading them doesn't move it. */
function useOpened(channelId: string | undefined, size: number): Opened | undefined {
  const [kept, setKept] = useState<Opened>();
  const opened = kept?.channelId === channelId ? kept : undefined;
  if (opened !== kept) setKept(opened);

  useEffect(() => {
    if (opened || channelId === undefined) return;
    const newest = live.query('messages.list', { channelId, limit: size });
    return watchFreshAnswer(newest, ({ unreadFrom }) => setKept({ channelId, unreadFrom }));
  }, [opened, channelId, size]);
  return opened;
}
