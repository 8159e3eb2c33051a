/*
 * Works out which channels, threads and conversations hold messages that the caller hasn't read,
 * and moves the mark up to which a place counts as read. Both list and notices start from
 * unreadPlaces, set threads aside, and let newestByRoom pick one message per room for
 * unreadMessage to shape. Nothing is kept between calls: markRead and markUnread store a time
 * through setRead, and the next call derives its result from the tables again.
 */
import type { Call } from '#backend/local/shared/backend.ts';
import { textOf } from '#backend/local/shared/message-records.ts';
import { authorName } from '#backend/local/shared/people.ts';
import { setRead, unreadIn } from '#backend/local/shared/reads.ts';
import {
  type Place,
  placeOf,
  requireMessage,
  requirePlace,
  sees,
} from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { UnreadMessage } from '#backend/records/unread.ts';
import { mentions } from '#src/limits.ts';

export const unread: Router<'unread'> = {
  list(_, call) {
    const places = unreadPlaces(call);
    // Threads count in “all” but not in the rooms, channels, mentions or latest messages.
    const shown = places.filter(({ place }) => !place.thread);
    const rooms = newestByRoom(shown);
    return {
      rooms: [...rooms.keys()],
      channels: shown.map(({ place }) => place.id),
      all: places.map(({ place }) => place.id),
      mentions: [...rooms.keys()].filter((room) =>
        shown.some(
          ({ place, messages }) =>
            place.room === room && messages.some((message) => callsMe(call, message)),
        ),
      ),
      latest: Object.fromEntries(
        [...rooms].map(([room, found]) => [room, unreadMessage(call, found)]),
      ),
      dnd: call.me.status === 'dnd',
    };
  },

  notices(_, call) {
    const { me, tables } = call;
    const shown = unreadPlaces(call).filter(({ place }) => !place.thread);
    return [...newestByRoom(shown)].map(([room, found]) => {
      const { channel_id, channel = '', author, at, text } = unreadMessage(call, found);
      // A conversation has no server to name, so its author becomes the title and “dms” stands in
      // the path: /channels/dms/c1, where a channel has /channels/s1/c1.
      const dm = found.place.conversation !== undefined;
      return {
        room,
        at,
        dnd: me.status === 'dnd',
        title: dm ? author : (tables.servers.get(room)?.name ?? ''),
        path: `/channels/${dm ? 'dms' : room}/${channel_id}`,
        dm,
        text,
        author,
        channel,
      };
    });
  },

  markRead({ channelId }, call) {
    requirePlace(call.tables, call.me, channelId);
    // A place without messages has no time to mark, so nothing is written.
    const newest = call.tables.messages.in(channelId).at(-1);
    if (newest) setRead(call, call.me._id, channelId, newest.created_at);
  },

  markUnread({ messageId }, call) {
    const { channel_id, created_at } = requireMessage(call.tables, call.me, messageId);
    // The mark goes just below the message's own time, so the message itself becomes unread along
    // with what came later: one created at 5000 puts the mark at 4999.
    setRead(call, call.me._id, channel_id, created_at - 1);
  },
};

type Unread = { place: Place; messages: MessageRow[] };

function unreadPlaces({ me, tables }: Call): Unread[] {
  const ids = [tables.channels, tables.threads, tables.conversations].flatMap((table) => [
    ...table.keys(),
  ]);
  return ids.flatMap((id) => {
    const place = placeOf(tables, id);
    // Ids come from whole tables, so places that the caller may not see have to be dropped here,
    // before their messages are read.
    if (!place || !sees(tables, me._id, id)) return [];
    const messages = unreadIn(tables, me._id, id);
    return messages.length ? [{ place, messages }] : [];
  });
}

type Newest = { place: Place; message: MessageRow };

function newestByRoom(places: Unread[]): Map<string, Newest> {
  const rooms = new Map<string, Newest>();
  for (const { place, messages } of places) {
    // Relies on unreadIn() giving the messages oldest first.
    const message = messages.at(-1);
    const held = rooms.get(place.room);
    // A room without an entry counts as 0. With 100 held, a message at 120 replaces it, while
    // another at 100 doesn't: on a tie, the place that came first stays.
    if (message && (held?.message.created_at ?? 0) < message.created_at) {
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
    at: message.created_at,
    text: textOf(message),
  };
}

/** Whether a message speaks to the person: by name, or as an answer to them. */
function callsMe({ me, tables }: Call, message: MessageRow): boolean {
  // An answer to the caller counts whatever its kind. If the message it answers is gone, the check
  // for the name below still decides.
  if (message.reply_to && tables.messages.get(message.reply_to)?.author_id === me._id) return true;
  return message.kind === 'text' && mentions(me.name, message.text);
}
