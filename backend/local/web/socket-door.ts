import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { createCardTexts } from '#backend/local/lines/card-texts.ts';
import { createCursors } from '#backend/local/lines/cursors.ts';
import type { Visitor } from '#backend/local/lines/socket.ts';
import { serveSync } from '#backend/local/lines/sync.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { isInRoom, sees } from '#backend/local/shared/rights.ts';
import { isWelcome } from '#backend/local/web/origins.ts';
import { readVisit } from '#backend/local/web/visit.ts';

/** Lets sockets in: whose page it is, who is signed in, and what they may see. */
export function createSocketDoor(backend: Backend, test: boolean) {
  const sockets = new WebSocketServer({ noServer: true });
  const places: Record<string, (visitor: Visitor) => void> = {
    sync: (visitor) => serveSync(backend, visitor),
    presence: createCursors(backend),
    cards: createCardTexts(backend),
  };

  return (request: IncomingMessage, stream: Duplex, head: Buffer) => {
    const refuse = (status: string) => stream.end(`HTTP/1.1 ${status}\r\n\r\n`);
    if (!isWelcome(request.headers.origin, request.socket.localPort, test)) {
      refuse('403 Forbidden');
      return;
    }
    const { me, session, url } = readVisit(backend, request, test);
    if (!me || !session) {
      refuse('401 Unauthorized');
      return;
    }
    const [, place = '', encoded = ''] = url.pathname.split('/');
    const enter = Object.hasOwn(places, place) ? places[place] : undefined;
    const surface = decodeURIComponent(encoded);
    const mayStay = () => place === 'sync' || mayShare(backend, me._id, surface);
    if (!enter || !mayStay()) {
      refuse('404 Not Found');
      return;
    }
    sockets.handleUpgrade(request, stream, head, (socket) => {
      const leave = backend.hub.listen(() => {
        if (!mayStay()) socket.close();
      });
      socket.on('close', leave);
      enter({ socket, me, session, surface });
    });
  };
}

/** Surfaces: "board:<server>", "channel:<channel>" and "card:<channel>:<ticket>". */
function mayShare({ tables }: Backend, personId: string, surface: string): boolean {
  const [kind, id = ''] = surface.split(':');
  if (kind === 'board') return isInRoom(tables, personId, id);
  return (kind === 'channel' || kind === 'card') && sees(tables, personId, id);
}
