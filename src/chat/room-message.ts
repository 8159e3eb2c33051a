/** The messages of a room as it shows them: the stored ones, then those on their way out. */
import type { MessageQuote, MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { OutboxRow } from '#src/chat/outbox-row.ts';

export type RoomMessage = MessageRecord & {
  /** It came while the room was open. */
  live?: boolean;
  /** The key of the row that became this message, so that it stays the same row. */
  sentKey?: string;
  /** Only on a row that is still on its way out. */
  outgoing?: OutboxRow['state'];
  problem?: string;
};

/**
 * Adds what a room knows of a stored message. An unchanged message stays the same object, so that
 * nothing draws it again.
 */
export function createMarker() {
  const marked = new WeakMap<MessageRecord, RoomMessage>();

  return (message: MessageRecord, live: boolean, sentKey: string | undefined): RoomMessage => {
    if (!live && !sentKey) return message;
    const known = marked.get(message);
    if (known && known.live === live && known.sentKey === sentKey) return known;
    const next = { ...message, live, sentKey };
    marked.set(message, next);
    return next;
  };
}

export function outgoingMessage(
  row: OutboxRow,
  me: Pick<PersonRecord, 'id' | 'name'>,
  page: readonly MessageRecord[],
): RoomMessage {
  const answered = row.replyTo && page.find(({ id }) => id === row.replyTo);
  return {
    id: row.key,
    channel_id: row.channelId,
    author_id: me.id,
    author_name: me.name,
    text: row.text,
    created_at: row.at,
    edited_at: null,
    attachments: [],
    reply_to: answered ? quote(answered) : null,
    reactions: [],
    pinned: false,
    embeds: [],
    thread: null,
    forwarded: null,
    poll: null,
    kind: 'text',
    data: null,
    live: true,
    outgoing: row.state,
    problem: row.problem,
  };
}

const quote = (message: MessageRecord): MessageQuote => ({
  id: message.id,
  at: message.created_at,
  author_id: message.author_id,
  author_name: message.author_name,
  text: message.text,
  files: message.attachments.length,
  bot: message.kind === 'bot',
});
