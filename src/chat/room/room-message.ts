/** The messages of a room as it shows them: the stored ones, then those on their way out. */
import type { MessagePage, MessageQuote, MessageRecord } from '#backend/records/message.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import { keepList } from '#src/chat/lines/keep-list.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';

export type RoomMessage = MessageRecord & {
  /** It came while the room was open. */
  live?: boolean;
  /** The key of the row that became this message, so that it stays the same row. */
  sentKey?: string;
  /** Only on a row that is still on its way out. */
  outgoing?: OutboxRow['state'];
  problem?: string;
};

/** What the send queue tells of a page. */
type Settled = {
  going: readonly OutboxRow[];
  keyOf: (messageId: string) => string | undefined;
};

type Person = Pick<PersonRecord, 'id' | 'name'>;

/**
 * Makes one room's list, at every drawing. An unchanged message stays the same object, and so does
 * an unchanged list: nothing draws them again.
 */
export function createRoomMessages() {
  const marked = new WeakMap<MessageRecord, RoomMessage>();
  const outgoing = new WeakMap<OutboxRow, RoomMessage>();
  let last: readonly RoomMessage[] = [];

  function mark(message: MessageRecord, live: boolean, sentKey: string | undefined): RoomMessage {
    if (!live && !sentKey) return message;
    const known = marked.get(message);
    if (known && known.live === live && known.sentKey === sentKey) return known;
    const next = { ...message, live, sentKey };
    marked.set(message, next);
    return next;
  }

  function draw(row: OutboxRow, me: Person, page: readonly MessageRecord[]): RoomMessage {
    const message = keepEqual(outgoing.get(row), outgoingMessage(row, me, page));
    outgoing.set(row, message);
    return message;
  }

  return (
    { messages, latest }: MessagePage,
    { going, keyOf }: Settled,
    liveAfter: number,
    me: Person | undefined,
  ): readonly RoomMessage[] => {
    // A page further back has no end for them to stand at.
    const rows = me && latest ? going.map((row) => draw(row, me, messages)) : [];
    const stored = messages.map((each) => mark(each, each.created_at > liveAfter, keyOf(each.id)));
    last = keepList(last, [...stored, ...rows]);
    return last;
  };
}

function outgoingMessage(row: OutboxRow, me: Person, page: readonly MessageRecord[]): RoomMessage {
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
