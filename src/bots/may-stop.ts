import type { RoomBot } from '#backend/records/bot.ts';
import { type BotReply, isWorking } from '#backend/records/bot-reply.ts';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';

/** Tells whether the person may stop a reply: one that works for them, one of their own bot, or any. */
export function useMayStop(bots: readonly Pick<RoomBot, 'id' | 'by_id'>[]) {
  const me = usePlace((place) => place.me?.id);
  const stopsAll = usePlace((place) => can(place, 'can_stop_bots'));
  return (botId: string, { for_id }: Pick<BotReply, 'for_id'>): boolean =>
    stopsAll || for_id === me || bots.find(({ id }) => id === botId)?.by_id === me;
}

/** The latest reply that is still worked at and that the person may stop. Newer ones may be finished. */
export function useStoppable({ bots, messages }: Pick<ChatRoom, 'bots' | 'messages'>) {
  const mayStop = useMayStop(bots);
  return messages.findLast(
    ({ kind, data, author_id }) => kind === 'bot' && isWorking(data) && mayStop(author_id, data),
  )?.id;
}
