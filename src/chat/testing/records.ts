/** Backend records for tests and measurements. */
import type { RoomBot } from '#backend/records/bot.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';
import type { MessageKind, MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';

/**
 * `kind` and `data` have to match, so they are left out here and come together as the third
 * argument.
 */
type Fields = Partial<Omit<MessageRecord, keyof MessageKind>>;

export function messageRecord(
  id: string,
  fields: Fields = {},
  kind: MessageKind = { kind: 'text', data: null },
): MessageRecord {
  // The text defaults to the id, so a line can be recognised by either. `kind` is spread last.
  return {
    id,
    channel_id: 'c',
    author_id: 'ann',
    author_name: 'ann',
    text: id,
    created_at: 0,
    edited_at: null,
    attachments: [],
    reply_to: null,
    reactions: [],
    pinned: false,
    embeds: [],
    thread: null,
    forwarded: null,
    poll: null,
    ...fields,
    ...kind,
  };
}

/**
 * Both parts can be overridden singly: `data` with only a `status` keeps the empty `parts`, and
 * `fields` may replace the author or the text.
 */
export function botMessage(id: string, data: Partial<BotReply>, fields?: Fields): MessageRecord {
  const author = { author_id: 'helper', author_name: 'Helper', text: '', ...fields };
  return messageRecord(id, author, { kind: 'bot', data: { status: 'done', parts: [], ...data } });
}

/**
 * `fields` comes last, so what a test names wins over the defaults.
 */
export function personRecord(id: string, fields: Partial<PersonRecord> = {}): PersonRecord {
  return {
    id,
    name: id,
    display: null,
    avatar: '',
    status: 'online',
    custom: '',
    customUntil: 0,
    ...fields,
  };
}

/**
 * Stands in the same channel `c` as the messages above.
 */
export function roomBot(id: string, fields: Partial<RoomBot> = {}): RoomBot {
  return {
    id,
    name: id,
    channel_id: 'c',
    by_id: 'ann',
    by: 'ann',
    prompt: '',
    paused: false,
    canEditModel: false,
    ...fields,
  };
}
