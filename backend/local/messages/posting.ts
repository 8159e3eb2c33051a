/** Writing messages, and telling everybody whom that concerns. */
import { tellCalled } from '#backend/local/messages/addressing.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf, readersOf } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { MessageKind } from '#backend/records/message.ts';

export type Draft = Pick<MessageRow, 'channel_id' | 'author_id'> &
  Partial<Omit<MessageRow, keyof MessageKind>> &
  MessageKind;

/** Adds a message to its channel, and gives it the next time there: no two have the same. */
export function post(backend: Backend, draft: Draft): MessageRow {
  const { tables, now } = backend;
  const last = tables.messages.in(draft.channel_id).at(-1);
  const message: MessageRow = {
    _id: crypto.randomUUID(),
    text: '',
    created_at: Math.max(now(), (last?.created_at ?? 0) + 1),
    edited_at: null,
    files: [],
    reply_to: null,
    reactions: [],
    pinned: false,
    embeds: [],
    thread_id: null,
    client_key: null,
    removed_at: null,
    ...draft,
  };
  tables.messages.set(message._id, message);
  tellMessage(backend, message);
  tellArrival(backend, message);
  backend.events.posted.emit(message);
  return message;
}

/** Tells everybody who may have it unread, or be called by it. */
export function tellArrival(backend: Backend, message: MessageRow) {
  tellUnread(backend, message);
  tellCalled(backend, message);
}

/** Replaces some fields of a message. */
export function change(backend: Backend, id: string, fields: Partial<MessageRow>) {
  const before = backend.tables.messages.get(id);
  const message = backend.tables.messages.patch(id, fields);
  const isWritten = 'removed_at' in fields || 'text' in fields;
  const isGoingOn = !isWritten && !!before && isUnfinished(before) && isUnfinished(message);
  tellMessage(backend, message, { isGoingOn });
  if (!isWritten) return;
  tellAnswers(backend, message);
  // It may be unread no longer, or again, and other words may call other people.
  tellUnread(backend, message);
  for (const version of [before, message]) if (version) tellCalled(backend, version);
}

/**
 * Tells everybody who has the message on screen that it changed.
 *
 * A bot's reply that goes on does so many times a second. Lists of threads show none of its words, so
 * nobody has to ask for them each time.
 */
export function tellMessage(
  { tables, hub }: Backend,
  message: MessageRow,
  { isGoingOn = false } = {},
) {
  const { _id, channel_id, author_id, pinned, thread_id } = message;
  hub.fire(`messages:channel:${channel_id}`);
  if (pinned) hub.fire(`pins:channel:${channel_id}`);
  hub.change('messages', `channel:${channel_id}`, _id);
  if (tables.bots.has(author_id)) hub.fire(`messages:author:${author_id}`);
  // A thread shows the message that it started from, and so does the list of threads.
  if (thread_id) hub.fire(`threads:${thread_id}`, `threads:parent:${channel_id}`);

  const thread = tables.threads.get(channel_id);
  if (!thread) return;
  if (!isGoingOn || thread.starter_id === _id) {
    hub.fire(`threads:${thread._id}`, `threads:parent:${thread.parent_id}`);
  }
  // The message that the thread starts from shows its newest reply. That of a post stands in it.
  const starter = tables.messages.get(thread.starter_id);
  if (!starter || starter.channel_id === thread._id) return;
  hub.change('messages', `channel:${starter.channel_id}`, starter._id);
}

/** Those that answer a message quote it. */
function tellAnswers({ tables, hub }: Backend, { _id, channel_id }: MessageRow) {
  for (const { _id: answer, reply_to } of tables.messages.in(channel_id)) {
    if (reply_to === _id) hub.change('messages', `channel:${channel_id}`, answer);
  }
}

function tellUnread({ tables, hub }: Backend, { channel_id }: MessageRow) {
  const place = placeOf(tables, channel_id);
  if (!place) return;
  const table = place.thread ? 'threads' : place.channel ? 'channels' : 'dms';
  hub.change(table, `room:${place.room}`, channel_id);
  for (const personId of readersOf(tables, place)) {
    hub.fire(`reads:user:${personId}`);
    // The list of conversations is sorted by their newest message.
    if (place.conversation) hub.fire(`dms:user:${personId}`);
  }
}
