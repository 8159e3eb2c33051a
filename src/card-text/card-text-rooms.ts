import { type CardTextRoom, createCardTextRoom } from '#src/card-text/card-text-room.ts';
import { sockets } from '#src/lib/backend/link.ts';

const rooms = new Map<string, CardTextRoom>();

/** The room of a card's text, the same for all who edit it in this page. */
export function cardTextRoom(surface: string): CardTextRoom {
  const room = rooms.get(surface) ?? createCardTextRoom(surface, sockets);
  rooms.set(surface, room);
  return room;
}
