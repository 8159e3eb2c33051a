/*
 * Collects the newest messages that call the caller, from the places that placesOf gives them, and
 * says of each where it stands: by a conversation's name or a server's.
 */
import { callsPerson } from '#backend/local/messages/addressing.ts';
import { searchHit } from '#backend/local/messages/found-messages.ts';
import { conversationName } from '#backend/local/people/conversations.ts';
import { placesOf } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

const NEWEST = 50;

export const inbox: Router<'inbox'> = {
  mentionsOfMe(_, call) {
    const { me, tables } = call;
    // Each place is first cut to its last 50, which needs its rows in order of time. No place can
    // give more than that to the final 50, so nothing is lost and fewer rows are sorted.
    return placesOf(tables, me._id)
      .flatMap((place) =>
        tables.messages
          .in(place.id)
          .filter((row) => !row.removed_at && callsPerson(tables, row, me._id))
          .slice(-NEWEST)
          .map((row) => ({ row, place })),
      )
      .sort((a, b) => b.row.created_at - a.row.created_at)
      .slice(0, NEWEST)
      .map(({ row, place: { room, conversation } }) => ({
        ...searchHit(call, row),
        room,
        place: conversation
          ? conversationName(tables, conversation, me._id)
          : (tables.servers.get(room)?.name ?? ''),
      }));
  },
};
