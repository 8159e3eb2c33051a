/**
 * Asks the backend what waits for the person. The page may be closed to the tray and asleep, so the
 * shell asks by itself.
 */

import type { Platform } from '#app/platform/platform.ts';
import type { TokenKeeper } from '#app/session/token.ts';
import { shownName } from '#backend/records/person.ts';
import type { UnreadNotice, UnreadSummary } from '#backend/records/unread.ts';
import type { Release } from '#common/releases.ts';
import type { Rpc } from '#realtime/rpc.ts';

const EVERY = 10_000;

export type UnreadRoom = {
  /** A server's id, or "dm:" and a conversation's. */
  id: string;
  title: string;
  path: string;
  mention: boolean;
  dnd: boolean;
  latest: UnreadSummary['latest'][string] | undefined;
};

type Heard = {
  /** Nothing while nobody is signed in. */
  onUnread(rooms?: UnreadRoom[]): void;
  onNew(notice: UnreadNotice): void;
};

export function connectCloud(
  rpc: Rpc,
  token: TokenKeeper,
  time: Platform['time'],
  { onUnread, onNew }: Heard,
) {
  /** The newest notice of each room at the last poll. */
  let seen: ReadonlyMap<string, number> | undefined;
  /** Of several polls under way only the latest counts: the account may have changed meanwhile. */
  let latestPoll = 0;
  let closed = false;
  let cancelNext: Release = () => {};

  async function ask() {
    const [summary, servers, dms, notices] = await Promise.all([
      rpc.unread.list(),
      rpc.servers.list(),
      rpc.dms.list(),
      rpc.unread.notices(),
    ]);
    const places = new Map([
      ...servers.map(({ _id, name }) => [_id, { title: name, path: `/channels/${_id}` }] as const),
      ...dms.map(
        ({ id, user }) =>
          [`dm:${id}`, { title: shownName(user), path: `/channels/dms/${id}` }] as const,
      ),
    ]);
    const rooms = summary.rooms.flatMap((id): UnreadRoom[] => {
      const place = places.get(id);
      if (!place) return [];
      const latest = summary.latest[id];
      const channel = latest && !id.startsWith('dm:') ? `/${latest.channel_id}` : '';
      return [
        {
          id,
          title: place.title,
          path: place.path + channel,
          mention: summary.mentions.includes(id),
          dnd: summary.dnd,
          latest,
        },
      ];
    });
    return { rooms, notices };
  }

  async function poll() {
    if (closed) return;
    cancelNext();
    const mine = ++latestPoll;
    const counts = () => !closed && mine === latestPoll;
    try {
      await token.given();
      if (token.read()) {
        const answer = await ask();
        if (counts()) tell(answer);
      } else {
        seen = undefined;
        onUnread();
      }
    } catch {
      // The lists stay as they were.
    }
    if (counts()) cancelNext = time.after(EVERY, poll);
  }

  function tell({ rooms, notices }: Awaited<ReturnType<typeof ask>>) {
    const before = seen;
    seen = new Map(notices.map(({ room, at }) => [room, at]));
    onUnread(rooms);
    // The first answer only tells what is old.
    if (!before) return;
    for (const notice of notices) {
      if (notice.at > (before.get(notice.room) ?? 0)) onNew(notice);
    }
  }

  function restart() {
    seen = undefined;
    onUnread();
    poll();
  }

  const stopListening = token.onChange(restart);
  restart();

  return {
    refresh: poll,
    close() {
      closed = true;
      cancelNext();
      stopListening();
    },
  };
}
