import { tellConversation } from '#backend/local/people/conversations.ts';
import type { Call } from '#backend/local/shared/backend.ts';

/** Begins a conversation that somebody has with a bot alone. One that will live there is made next. */
export function beginChat(call: Call, botId?: string): string {
  const { tables, me } = call;
  const _id = crypto.randomUUID();
  tables.conversations.set(_id, { _id, people: [me._id], bot_id: botId });
  tellConversation(call, [me._id]);
  return _id;
}
