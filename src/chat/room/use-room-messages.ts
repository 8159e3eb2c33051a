import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { MessagePage } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { createRoomMessages, type RoomMessage } from '#src/chat/room/room-message.ts';
import type { RoomPage } from '#src/chat/room/room-page.ts';
import type { Outbox } from '#src/chat/sending/outbox.ts';

const NOTHING: readonly RoomMessage[] = [];
const NO_PAGE: MessagePage = { messages: [], latest: true, done: false, unreadFrom: null };

/**
 * The stored messages of a room's page, and the person's own that are still on their way.
 *
 * @param unloaded a channel that has no page for now: what is written there shows all the same
 */
export function useRoomMessages(
  shown: RoomPage | undefined,
  unloaded: string | undefined,
  me: PersonRecord | undefined,
  outbox: Outbox,
): readonly RoomMessage[] {
  const [messagesOf] = useState(createRoomMessages);
  const openedAt = useRef(new Map<string, number>()).current;
  useSyncExternalStore(outbox.subscribe, outbox.version);

  // Each channel's newest message as the room first saw it: what came later came live.
  const newest = shown?.page.latest ? (shown.page.messages.at(-1)?.created_at ?? 0) : undefined;
  const liveAfter = shown && (openedAt.get(shown.channelId) ?? newest);

  useEffect(() => {
    if (!shown) return;
    if (liveAfter !== undefined) openedAt.set(shown.channelId, liveAfter);
    outbox.commit(shown.channelId, shown.page.messages, me?.id);
  });

  if (!shown) {
    if (unloaded === undefined) return NOTHING;
    return messagesOf(NO_PAGE, outbox.settle(unloaded, [], me?.id), Number.POSITIVE_INFINITY, me);
  }
  const settled = outbox.settle(shown.channelId, shown.page.messages, me?.id);
  return messagesOf(shown.page, settled, liveAfter ?? Number.POSITIVE_INFINITY, me);
}
