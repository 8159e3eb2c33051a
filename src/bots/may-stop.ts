import type { RoomBot } from '#backend/records/bot.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can } from '#src/workspace/place-store.ts';

/** Tells whether the person may stop a reply: one that works for them, one of their own bot, or any. */
export function useMayStop(bots: readonly Pick<RoomBot, 'id' | 'by_id'>[]) {
  const me = usePlace((place) => place.me?.id);
  const stopsAll = usePlace((place) => can(place, 'can_stop_bots'));
  return (botId: string, { for_id }: Pick<BotReply, 'for_id'>): boolean =>
    stopsAll || for_id === me || bots.find(({ id }) => id === botId)?.by_id === me;
}
