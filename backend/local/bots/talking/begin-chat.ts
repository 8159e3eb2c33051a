import { tellConversation } from '#backend/local/people/conversations.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import type { Account } from '#backend/local/storage/rows.ts';
import type { Tables } from '#backend/local/tables.ts';

/** The conversation that somebody has with a bot already. */
export const ownChat = ({ conversations }: Tables, me: Account, botId: string) =>
  conversations.find(({ bot_id, people }) => bot_id === botId && people.includes(me._id));

/** Begins a conversation that somebody has with a bot alone. One that will live there is made next. */
export function beginChat(call: Call, botId?: string): string {
  const { tables, me } = call;
  const _id = crypto.randomUUID();
  tables.conversations.set(_id, { _id, people: [me._id], bot_id: botId });
  tellConversation(call, [me._id]);
  return _id;
}
