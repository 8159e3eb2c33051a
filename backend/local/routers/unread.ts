import { passOn } from '#backend/local/messages/message-records.ts';
import { counts, readMarkOf, rowsAfter } from '#backend/local/messages/read-marks.ts';
import { isNews, setRead, unreadIn } from '#backend/local/messages/reads.ts';
import { messagesOf } from '#backend/local/messages/threads.ts';
import { conversationName } from '#backend/local/people/conversations.ts';
import { authorName } from '#backend/local/people/people.ts';
import { levelOf, prefsOf } from '#backend/local/people/prefs.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { notFound } from '#backend/local/shared/refusal.ts';
import {
  isInRoom,
  type Place,
  placesOf,
  requireMessage,
  requirePlace,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { saidAt } from '#backend/local/storage/message-table.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { UnreadMessage } from '#backend/records/unread.ts';
import { channelPath } from '#common/texts/chat-dialect/channel-link.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

/** Whoever looks at a place, on whichever device, says within a second that they have read it. */
const READING_MS = 2_000;

export const unread: Router<'unread'> = {
  list(_, call) {
    const places = unreadPlaces(call);
    const shown = reaching(call, places);
    const rooms = newestByRoom(shown);
    const calls = shown.filter(
      // Whoever writes in a conversation speaks to everybody there.
      ({ place, calls }) => calls.length || (place.conversation && isSpokenTo(call, place.id)),
    );
    return {
      rooms: [...rooms.keys()],
      // What is said in a thread marks the channel that leads to it.
      channels: [...new Set(shown.map(({ place }) => channelOf(place)))],
      all: places.map(({ place }) => place.id),
      mentions: [...new Set(calls.map(({ place }) => place.room))],
      latest: Object.fromEntries(
        [...rooms].map(([room, found]) => [room, unreadMessage(call, found)]),
      ),
      dnd: call.me.status === 'dnd',
    };
  },

  notices(_, call) {
    const { me, tables } = call;
    const until = call.now() - READING_MS;
    const news = reaching(call, unreadPlaces(call, until)).map((unread) => ({
      ...unread,
      last: unread.last.filter(
        (message) => saidAt(message) <= until && isNews(tables, me._id, message),
      ),
    }));
    return [...newestByRoom(news)].map(([room, found]) => {
      const { channel_id, thread, channel = '', author, at, text } = unreadMessage(call, found);
      const { conversation } = found.place;
      const dm = conversation !== undefined;
      return {
        room,
        at,
        dnd: me.status === 'dnd',
        title: conversation?.group
          ? conversationName(tables, conversation, me._id)
          : dm
            ? author
            : (tables.servers.get(room)?.name ?? ''),
        path: channelPath(dm ? 'dms' : room, channel_id, thread?.id),
        dm,
        // The desktop shows it as it stands, marks, references, hidden words and all.
        text: snippet(text),
        author,
        channel,
      };
    });
  },

  markRead({ channelId }, call) {
    requirePlace(call.tables, call.me, channelId);
    const newest = messagesOf(call.tables, channelId).at(-1);
    if (newest) setRead(call, call.me._id, channelId, newest.created_at);
  },

  markRoomRead({ room }, call) {
    const { me, tables } = call;
    if (!isInRoom(tables, me._id, room)) throw notFound('place');
    for (const { place } of unreadPlaces(call)) {
      const newest = messagesOf(tables, place.id).at(-1);
      if (place.room === room && newest) setRead(call, me._id, place.id, newest.created_at);
    }
  },

  markUnread({ messageId }, call) {
    const { channel_id, created_at } = requireMessage(call.tables, call.me, messageId);
    setRead(call, call.me._id, channel_id, created_at - 1);
  },
};

/** What is unread in a place, and reaches the person: those that call them, and the newest of all. */
type Unread = { place: Place; calls: MessageRow[]; last: MessageRow[] };

/** Without what was said after that time, if one is given. */
function unreadPlaces({ me, tables, unreadCalls }: Call, until?: number): Unread[] {
  return placesOf(tables, me._id).flatMap((place) => {
    const unread = unreadIn(tables, me._id, place.id, until);
    return unread ? [{ place, last: unread.last, calls: unreadCalls(me._id, place.id) }] : [];
  });
}

const channelOf = ({ id, thread }: Place) => thread?.parent_id ?? id;

/**
 * What makes itself known, by what the person has set. In the threads of a server people talk among
 * themselves: only those who are called hear of it.
 */
function reaching(call: Call, places: Unread[]): Unread[] {
  return places.flatMap((unread) => {
    const { place, calls } = unread;
    const level = levelOf(call, call.me._id, place);
    if (level === 'all' && (!place.thread || place.conversation)) return [unread];
    return level !== 'none' && calls.length ? [{ place, calls, last: calls }] : [];
  });
}

/** Whether anything unread there comes from somebody whom the person hasn't blocked. */
function isSpokenTo({ me, tables }: Call, placeId: string): boolean {
  const { blocked } = prefsOf(tables, me._id);
  return rowsAfter(tables, placeId, readMarkOf(tables, me._id, placeId)).some(
    (row) => counts(row, me._id) && !blocked.includes(row.author_id),
  );
}

type Newest = { place: Place; message: MessageRow };

function newestByRoom(places: Unread[]): Map<string, Newest> {
  const rooms = new Map<string, Newest>();
  for (const { place, last } of places) {
    for (const message of last) {
      const held = rooms.get(place.room);
      if (!held || saidAt(held.message) < saidAt(message))
        rooms.set(place.room, { place, message });
    }
  }
  return rooms;
}

function unreadMessage({ tables }: Call, { place, message }: Newest): UnreadMessage {
  const { thread } = place;
  return {
    channel_id: channelOf(place),
    channel: place.channel?.name,
    ...(thread && { thread: { id: thread._id, name: thread.name } }),
    author_id: message.author_id,
    author: authorName(tables, message.author_id),
    bot: message.kind === 'bot',
    at: saidAt(message),
    text: passOn(message).text,
  };
}
