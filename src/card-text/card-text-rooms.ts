import { type CardTextRoom, createCardTextRoom } from '#src/card-text/card-text-room.ts';
import { draftsAt, getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { sockets } from '#src/lib/backend/link.ts';

const rooms = new Map<string, CardTextRoom>();

/** The room of a card's text, the same for all who edit it in this page. */
export function cardTextRoom(surface: string): CardTextRoom {
  const room = rooms.get(surface) ?? createCardTextRoom(surface, sockets, { getDraft, saveDraft });
  rooms.set(surface, room);
  return room;
}

/** Sends what was written into cards before the program ended, and hadn't arrived. */
export function deliverCardTexts() {
  for (const surface of draftsAt('card:')) cardTextRoom(surface).deliver();
}
