import type { WebSocket } from 'ws';
import { applyUpdate, Doc, encodeStateAsUpdate, type Transaction } from 'yjs';
import { hold, type Visitor } from '#backend/local/lines/socket.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import { savedIn } from '#common/card-text/saved-texts.ts';
import { type CardFrame, cardFrame } from '#realtime/card-protocol.ts';
import { readJson } from '#realtime/read-json.ts';

/**
 * The largest text of a card, with what Yjs keeps of its past. The editor takes 8,000 characters, which
 * two who write at once may pass; each letter saves all of it anew.
 */
const MAX_STATE = 2 ** 21;

/** Whose connection broke is mostly back by then. */
const LEFT_MS = 10_000;

type Guest = { send: (frame: CardFrame) => void; personId: string };

type Room = {
  doc: Doc;
  sockets: Map<WebSocket, Guest>;
  /** Who was told to put the card's stored text in. Two who did would write it twice. */
  seeder: WebSocket | undefined;
};

/** Keeps the shared text of each card, and its editors in step. */
export function createCardTexts(backend: Backend) {
  const { tables, clock, now } = backend;
  const { cardTexts } = tables;
  const rooms = new Map<string, Room>();
  clock.watch(() => {
    saveForOthers().catch((failure) => console.error('[backend]', failure));
  });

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
    doc.on('update', (update: Uint8Array, origin: unknown, _doc: Doc, { changed }: Transaction) => {
      const state = encodeStateAsUpdate(doc);
      if (state.length > MAX_STATE) throw new RangeError(`The text of "${surface}" is too long`);
      const by = sockets.get(origin as WebSocket)?.personId;
      const types: unknown[] = [...changed.keys()];
      const isSaved = by === undefined || types.includes(savedIn(doc));
      cardTexts.set(surface, {
        state: toBase64(state),
        ...(!isSaved && { unsaved: { by, at: now() } }),
      });
      for (const [socket, { send }] of sockets) {
        if (socket !== origin) send({ type: 'yjs.update', update: toBase64(update) });
      }
    });
    return doc;
  }

  function leave(surface: string, room: Room) {
    if (room.sockets.size) return;
    rooms.delete(surface);
    room.doc.destroy();
  }

  /** Whose window ended before it could save what they wrote has it done for them. */
  async function saveForOthers() {
    for (const [surface, { state, unsaved }] of cardTexts) {
      if (!unsaved || now() - unsaved.at < LEFT_MS) continue;
      const there = [...(rooms.get(surface)?.sockets.values() ?? [])];
      if (there.some(({ personId }) => personId === unsaved.by)) continue;
      // Whatever comes of it, it's tried once.
      cardTexts.set(surface, { state });
      // All that reads such texts loads with the first one that needs it.
      const { saveCardText } = await import('#backend/local/projects/save-card-text.ts');
      const room = enter(surface);
      try {
        saveCardText(backend, surface, room.doc, unsaved.by);
      } finally {
        leave(surface, room);
      }
    }
  }

  function greet(surface: string, room: Room, socket: WebSocket, { send }: Guest) {
    const seed = !cardTexts.has(surface) && !room.seeder;
    if (seed) room.seeder = socket;
    send({ type: 'yjs.state', update: toBase64(encodeStateAsUpdate(room.doc)), seed });
  }

  return (visitor: Visitor) => {
    const { socket, surface, me } = visitor;
    const room = enter(surface);
    const guest = { send: hold<CardFrame>(backend, 'cards', visitor), personId: me._id };
    room.sockets.set(socket, guest);
    greet(surface, room, socket, guest);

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
      leave(surface, room);
    });
  };
}

const toBase64 = (bytes: Uint8Array) => Buffer.from(bytes).toString('base64');
