import type { WebSocket } from 'ws';
import { applyUpdate, Doc, encodeStateAsUpdate } from 'yjs';
import { hold, type Visitor } from '#backend/local/lines/socket.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { type CardFrame, cardFrame } from '#realtime/card-protocol.ts';
import { readJson } from '#realtime/read-json.ts';

/**
 * The largest text of a card, with what Yjs keeps of its past. The editor takes 8,000 characters, which
 * two who write at once may pass; each letter saves all of it anew.
 */
const MAX_STATE = 2 ** 21;

type Send = (frame: CardFrame) => void;

type Room = {
  doc: Doc;
  sockets: Map<WebSocket, Send>;
  /** Who was told to put the card's stored text in. Two who did would write it twice. */
  seeder: WebSocket | undefined;
};

/** Keeps the shared text of each card, and its editors in step. */
export function createCardTexts(backend: Backend) {
  const { cardTexts } = backend.tables;
  const rooms = new Map<string, Room>();

  function enter(surface: string): Room {
    const held = rooms.get(surface);
    if (held) return held;
    const sockets: Room['sockets'] = new Map();
    const room: Room = { doc: readDoc(surface, sockets), sockets, seeder: undefined };
    rooms.set(surface, room);
    return room;
  }

  /** The text as it is stored. What is written is saved first, and then passed on. */
  function readDoc(surface: string, sockets: Room['sockets']): Doc {
    const doc = new Doc();
    const stored = cardTexts.get(surface);
    if (stored) applyUpdate(doc, Buffer.from(stored.state, 'base64'));
    doc.on('update', (update: Uint8Array, origin: unknown) => {
      const state = encodeStateAsUpdate(doc);
      if (state.length > MAX_STATE) throw new RangeError(`The text of "${surface}" is too long`);
      cardTexts.set(surface, { state: toBase64(state) });
      for (const [socket, send] of sockets) {
        if (socket !== origin) send({ type: 'yjs.update', update: toBase64(update) });
      }
    });
    return doc;
  }

  function greet(surface: string, room: Room, socket: WebSocket, send: Send) {
    const seed = !cardTexts.has(surface) && !room.seeder;
    if (seed) room.seeder = socket;
    send({ type: 'yjs.state', update: toBase64(encodeStateAsUpdate(room.doc)), seed });
  }

  return (visitor: Visitor) => {
    const { socket, surface } = visitor;
    const room = enter(surface);
    const send = hold<CardFrame>(backend, 'cards', visitor);
    room.sockets.set(socket, send);
    greet(surface, room, socket, send);

    socket.on('message', (data) => {
      const frame = readJson(cardFrame, String(data));
      if (frame?.type !== 'yjs.update') return;
      try {
        applyUpdate(room.doc, Buffer.from(frame.update, 'base64'), socket);
      } catch {
        // Bytes that are no update, too many of them, or what can't be saved. Its sender has to begin anew; the others
        // never had them.
        room.doc.destroy();
        room.doc = readDoc(surface, room.sockets);
        socket.close(1003);
      }
    });

    socket.on('close', () => {
      room.sockets.delete(socket);
      const [next] = room.sockets;
      if (room.seeder === socket) {
        room.seeder = undefined;
        // The text still has to come from somebody.
        if (next && !cardTexts.has(surface)) greet(surface, room, ...next);
      }
      if (!next) {
        rooms.delete(surface);
        room.doc.destroy();
      }
    });
  };
}

const toBase64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');
