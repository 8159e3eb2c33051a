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
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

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
      channels: shown.map(({ place }) => place.id),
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
    const news = reaching(call, unreadPlaces(call)).map((unread) => ({
      ...unread,
      last: unread.last.filter((message) => isNews(tables, me._id, message)),
    }));
    return [...newestByRoom(news)].map(([room, found]) => {
      const { channel_id, channel = '', author, at, text } = unreadMessage(call, found);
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
        path: `/channels/${dm ? 'dms' : room}/${channel_id}`,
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

function unreadPlaces({ me, tables, unreadCalls }: Call): Unread[] {
  return placesOf(tables, me._id).flatMap((place) => {
    const unread = unreadIn(tables, me._id, place.id);
    return unread ? [{ place, last: unread.last, calls: unreadCalls(me._id, place.id) }] : [];
  });
}

/** What makes itself known: by what the person has set, and never from threads. */
function reaching(call: Call, places: Unread[]): Unread[] {
  return places.flatMap((unread) => {
    const { place, calls } = unread;
    const level = place.thread ? 'none' : levelOf(call, call.me._id, place);
    if (level === 'all') return [unread];
    return level === 'mentions' && calls.length ? [{ place, calls, last: calls }] : [];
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
  return {
    channel_id: place.id,
    channel: place.channel?.name,
    author_id: message.author_id,
    author: authorName(tables, message.author_id),
    bot: message.kind === 'bot',
    at: saidAt(message),
    text: passOn(message).text,
  };
}
