import { useEffect, useSyncExternalStore } from 'react';
import { tellSourceMissing } from '#src/chat/notices.ts';
import { messageActions } from '#src/chat/room/message-actions.ts';
import { RoomActivity } from '#src/chat/room/room-activity.tsx';
import { useCatchUp } from '#src/chat/room/use-catch-up.ts';
import { useReading } from '#src/chat/room/use-reading.ts';
import { useRoomMessages } from '#src/chat/room/use-room-messages.ts';
import { useRoomPage } from '#src/chat/room/use-room-page.ts';
import { useRoomPeople } from '#src/chat/room/use-room-people.ts';
import { useTyping } from '#src/chat/room/use-typing.ts';
import { createSend } from '#src/chat/sending/create-send.ts';
import type { PendingSends } from '#src/chat/sending/pending-sends.ts';
import { watchUnseenRows } from '#src/chat/sending/unseen-rows.ts';
import { live, watchChannel } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { usePageSeen } from '#storybook/src/hooks/use-page-seen.ts';

export type ChatRoomOptions = {
  /** A server's id, or "dm:" and a conversation's. */
  room: string;
  /** The channel, thread or conversation it shows. */
  channelId?: string;
  /** The pane is there, but not on screen. */
  hidden: boolean;
  pending: PendingSends;
  /** Looking at the newest messages marks the channel read. */
  readOnView?: boolean;
};

export type ChatRoom = ReturnType<typeof useChatRoom>;

/** One room's conversation as a pane shows it, with all that can be done there. */
export function useChatRoom(options: ChatRoomOptions) {
  const { room, channelId, hidden, pending, readOnView = true } = options;
  const { data: me } = useQuery('users.current');
  const seen = usePageSeen() && !hidden;
  const page = useRoomPage(channelId, pending, tellSourceMissing);
  const { shown, limit } = page;
  const latest = !!shown?.page.latest;

  const messages = useRoomMessages(shown, page.failed ? channelId : undefined, me, pending.outbox);
  const { botsReady, ...people } = useRoomPeople(room, channelId);
  const { toMark, ...reading } = useReading({
    channelId,
    size: page.size,
    atPresent: seen && latest,
    readOnView,
  });
  const { catchUp, catchUps } = useCatchUp(
    JSON.stringify([room, channelId, me?.id, page.unavailable]),
  );
  const counts = useSyncExternalStore(pending.subscribe, pending.counts);

  useEffect(() => (channelId === undefined ? undefined : watchChannel(channelId)), [channelId]);
  useEffect(
    () => (channelId === undefined || hidden ? undefined : pending.viewing(channelId)),
    [channelId, hidden, pending],
  );
  useEffect(() => {
    if (channelId === undefined || limit === undefined) return;
    const newest = live.query('messages.list', { channelId, limit });
    return watchUnseenRows(pending.outbox, channelId, newest);
  }, [channelId, limit, pending]);

  return {
    ...messageActions,
    ...people,
    ...reading,
    ...useTyping(channelId),
    name: room,
    lifecycle: <RoomActivity channelId={channelId} unread={toMark} />,

    messages,
    /** Drawn before its bots are known, a bot's message would change its face. */
    loaded: !!shown && (botsReady || !shown.page.messages.some(({ kind }) => kind === 'bot')),
    done: !!shown?.page.done,
    /** A page, the first or a further one, can't be loaded for now. */
    failed: page.failed,
    latest,
    focus: page.focus,
    jump: page.jump,
    jumpToPresent: page.jumpToPresent,
    loadOlder: page.loadOlder,
    loadNewer: page.loadNewer,
    forgetOlder: page.forgetOlder,

    /** Something other than a plain message is being sent to the channel. */
    sending: channelId !== undefined && !!counts.get(channelId),
    sendCurrent: pending.isCurrent,
    send: createSend({
      channelId,
      newestAt: latest ? (shown?.page.messages.at(-1)?.created_at ?? 0) : undefined,
      pending,
      askPrivately: catchUps.ask,
      showPresent: () => page.jumpToPresent?.(),
    }),
    resend: pending.outbox.retry,
    discard: pending.outbox.discard,

    catchUp,
    dismissCatchUp: catchUps.dismiss,
    openCatchupSource: catchUps.openSource,
  };
}
