/** What the inbox lists, each with the place that it leads to. */
import type { DmRecord } from '#backend/records/dm.ts';
import type { MentionRecord } from '#backend/records/found-message.ts';
import type { ServerRecord } from '#backend/records/server.ts';
import type { UnreadSummary } from '#backend/records/unread.ts';
import { dmLabel } from '#src/chat/lines/member-look.ts';
import type { AuthorLook, PersonLook } from '#src/chat/lines/people.ts';
import { cardProps } from '#src/search/card-props.ts';
import type { PlaceTarget } from '#src/workspace/open-place.ts';
import type { InboxEntry } from '#storybook/src/components/app/panels/inbox.tsx';

/**
 * The target travels with the entry, so whoever finds an entry by its key can open it.
 */
export type PlacedEntry = InboxEntry & { target: PlaceTarget };

/**
 * Turns one mention into an entry. With a channel name it reads like "boats · Harbor"; without one
 * it counts as a direct message and shows "@" and the place.
 */
export function mentionEntry(message: MentionRecord, authorOf: AuthorLook): PlacedEntry {
  const { id, room, channel_id, channel_name, place, created_at, in_thread } = message;
  // In a thread, the channel to open is the thread's parent, and the thread's own id goes beside
  // it. The message's id and time let the jump land on that message.
  return {
    key: id,
    ...cardProps(message, authorOf),
    ...(channel_name
      ? { channel: `${channel_name} · ${place}` }
      : { channel: `@${place}`, dm: true }),
    thread: in_thread?.name,
    target: {
      room,
      channelId: in_thread?.parent_id ?? channel_id,
      thread: in_thread?.id,
      message: { id, at: created_at },
    },
  };
}

/** One for each room with something new, the newest first. */
export function unreadEntries(
  { rooms, latest }: Pick<UnreadSummary, 'rooms' | 'latest'>,
  servers: readonly ServerRecord[],
  dms: readonly DmRecord[],
  personOf: PersonLook,
): PlacedEntry[] {
  // An empty array drops a room: one without a newest message, or one whose server isn't in the
  // list.
  const entries = rooms.flatMap((room) => {
    const newest = latest[room];
    const place = placeName(room, servers, dms);
    if (!newest || place === undefined) return [];
    const { channel_id, channel, thread, author_id, author, bot, at, text } = newest;
    // A bot brings its own name and flag, with its id as the seed; only people go through
    // personOf.
    return {
      key: room,
      author: bot ? { name: author, bot, seed: author_id } : personOf(author_id, author),
      at,
      text,
      ...(channel ? { channel: `${channel} · ${place}` } : { channel: place, dm: true }),
      thread: thread?.name,
      target: { room, channelId: channel_id, thread: thread?.id },
    };
  });
  // Sorts a copy by time: for 100 and 200 the difference is 100, which puts 200 first.
  return entries.toSorted((one, other) => other.at - one.at);
}

function placeName(room: string, servers: readonly ServerRecord[], dms: readonly DmRecord[]) {
  // A room is either a server's id or "dm:" and a conversation's id.
  if (!room.startsWith('dm:')) return servers.find(({ _id }) => _id === room)?.name;
  const dm = dms.find(({ id }) => `dm:${id}` === room);
  // An unknown conversation still gets a name, so its entry stays, unlike that of an unknown
  // server.
  return dm ? dmLabel(dm) : 'Direct message';
}
