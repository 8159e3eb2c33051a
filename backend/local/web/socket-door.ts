import { type IncomingMessage, STATUS_CODES } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { createCardTexts } from '#backend/local/lines/card-texts.ts';
import { createCursors } from '#backend/local/lines/cursors.ts';
import type { Visitor } from '#backend/local/lines/socket.ts';
import { serveSync } from '#backend/local/lines/sync.ts';
import { mayEdit } from '#backend/local/projects/rights.ts';
import type { ProcedureRunner } from '#backend/local/routers/procedures.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { forbidden, notFound, signedOut } from '#backend/local/shared/refusal.ts';
import { isInRoom, sees } from '#backend/local/shared/rights.ts';
import { failureAnswer } from '#backend/local/web/answer.ts';
import { isWelcome } from '#backend/local/web/origins.ts';
import { readVisit } from '#backend/local/web/visit.ts';
import { SHUT_OUT } from '#realtime/card-protocol.ts';

/** The largest frame from outside: a card's whole text, which comes as base64, has room in it. */
const MAX_FRAME = 2 ** 22;

/** Lets sockets in: whose page it is, who is signed in, and what they may see. */
export function createSocketDoor(backend: Backend, procedures: ProcedureRunner, test: boolean) {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_FRAME });
  const places = new Map<string, (visitor: Visitor) => void>([
    ['sync', (visitor) => serveSync(backend, procedures, visitor)],
    ['presence', createCursors(backend)],
    ['cards', createCardTexts(backend)],
  ]);

  function letIn(request: IncomingMessage, stream: Duplex, head: Buffer) {
    if (!isWelcome(request, test)) throw forbidden();
    const { me, session, url } = readVisit(backend, request, test);
    if (!me || !session) throw signedOut();
    const [, place = '', encoded = ''] = url.pathname.split('/');
    const enter = places.get(place);
    const surface = decodeURIComponent(encoded);
    const mayStay = () => place === 'sync' || mayShare(backend, me._id, surface);
    if (!enter || (place !== 'cards' && !mayStay())) throw notFound('place');
    sockets.handleUpgrade(request, stream, head, (socket) => {
      // What is wrong with a socket ends it, and its end is what counts.
      socket.on('error', () => {});
      // No page can read why it was refused. One that brings what was written meanwhile would come again and again.
      if (!mayStay()) return socket.close(SHUT_OUT);
      const leave = backend.hub.listen(() => {
        if (!mayStay()) socket.close(SHUT_OUT);
      });
      socket.on('close', leave);
      enter({ socket, me, session, surface });
    });
  }

  return (request: IncomingMessage, stream: Duplex, head: Buffer) => {
    // Whoever knocked may be gone by now.
    stream.on('error', () => {});
    try {
      letIn(request, stream, head);
    } catch (failure) {
      const { status } = failureAnswer(failure);
      stream.end(`HTTP/1.1 ${status} ${STATUS_CODES[status]}\r\n\r\n`);
    }
  };
}

/** Surfaces: "board:<server>", "channel:<channel>" and "card:<channel>:<ticket>". */
function mayShare({ tables }: Backend, personId: string, surface: string): boolean {
  const [kind, id = ''] = surface.split(':');
  if (kind === 'board') return isInRoom(tables, personId, id);
  // Whoever is in a card's text writes it.
  if (kind === 'card') return mayEdit(tables, personId, id);
  return kind === 'channel' && sees(tables, personId, id);
}
