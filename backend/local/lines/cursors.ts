import { hold, type Visitor } from '#backend/local/lines/socket.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { type CursorNews, cursorReport } from '#realtime/cursor-protocol.ts';
import { readJson } from '#realtime/read-json.ts';

/** Passes the pointers of people who look at the same surface to one another. */
export function createCursors(backend: Backend) {
  const surfaces = new Map<string, Set<{ personId: string; send: (news: CursorNews) => void }>>();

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
            : { type: 'presence.cursor', id, name: authorName(backend.tables, id), x, y },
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
