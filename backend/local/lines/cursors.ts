import { hold, type Visitor } from '#backend/local/lines/socket.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { placeOf, sees } from '#backend/local/shared/rights.ts';
import { isUnfinished } from '#backend/local/storage/message-table.ts';
import { type CursorNews, cursorReport } from '#realtime/cursor-protocol.ts';
import { readJson } from '#realtime/read-json.ts';

/** A model may think for as long before it writes on. */
const WRITING_MS = 15_000;
const CHANGED_MS = 4_000;
/** A reply changes many times a second, and its bot stays where it is. */
const SAME_PLACE_MS = 1_000;

type Guest = { personId: string; send: (news: CursorNews) => void };

/** Passes the pointers of people who look at the same surface to one another, and shows where bots work. */
export function createCursors(backend: Backend) {
  const { tables, events, now } = backend;
  const surfaces = new Map<string, Set<Guest>>();
  /** When a bot was last shown at what it writes. */
  const writing = new Map<string, { messageId: string; at: number }>();

  /** Only to those who may know what stands there: a server's board has private projects, too. */
  function tellReaders(placeId: string, surface: string, news: CursorNews) {
    for (const { personId, send } of surfaces.get(surface) ?? []) {
      if (sees(tables, personId, placeId)) send(news);
    }
  }

  /** On each surface a bot is in one place: told of another that isn't there, it would vanish. */
  function showBot(id: string, placeId: string, surface: string, target: string, ttl: number) {
    const name = authorName(tables, id);
    tellReaders(placeId, surface, { type: 'presence.anchor', id, name, target, ttl });
  }

  events.ticketed.listen(({ id, group_id, by }) => {
    const board = `board:${placeOf(tables, group_id)?.room}`;
    if (tables.bots.has(by)) showBot(by, group_id, board, `card:${id}`, CHANGED_MS);
  });
  tables.messages.changes.listen(({ before, row }) => {
    if (!surfaces.size) return;
    if (row && isUnfinished(row)) {
      const { author_id: id, channel_id, _id: messageId } = row;
      const last = writing.get(id);
      if (last?.messageId === messageId && now() - last.at < SAME_PLACE_MS) return;
      writing.set(id, { messageId, at: now() });
      showBot(id, channel_id, `channel:${channel_id}`, `message:${messageId}`, WRITING_MS);
    } else if (before && isUnfinished(before)) {
      const { author_id: id, channel_id, _id } = before;
      if (writing.get(id)?.messageId !== _id) return;
      writing.delete(id);
      tellReaders(channel_id, `channel:${channel_id}`, { type: 'presence.away', id });
    }
  });

  return (visitor: Visitor) => {
    const { socket, me, surface } = visitor;
    const here = surfaces.get(surface) ?? new Set();
    surfaces.set(surface, here);
    const self = { personId: me._id, send: hold<CursorNews>(backend, 'presence', visitor) };
    here.add(self);

    // Two windows of one person don't show each other's pointer.
    const tell = (news: CursorNews) => {
      for (const other of here) if (other.personId !== me._id) other.send(news);
    };

    socket.on('message', (data) => {
      const report = readJson(cursorReport, String(data));
      if (!report) return;
      const id = me._id;
      if (report.type === 'presence.away') {
        tell({ type: 'presence.away', id });
      } else {
        const { x, y } = report;
        tell(
          report.type === 'presence.bot'
            ? { type: 'presence.cursor', id: `${id}:bot`, name: report.name, x, y, bot: true }
            : { type: 'presence.cursor', id, name: authorName(tables, id), x, y },
        );
      }
    });

    socket.on('close', () => {
      here.delete(self);
      tell({ type: 'presence.away', id: me._id });
      if (!here.size && surfaces.get(surface) === here) surfaces.delete(surface);
    });
  };
}
