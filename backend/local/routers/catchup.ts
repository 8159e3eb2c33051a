/*
 * Gives the newest written messages of a place as bullet points, each with a source that leads
 * back to its message, and looks up such a source again by its id. Both check what the caller may
 * see at the time of the call, so an old id opens nothing by itself.
 */
import { textOf } from '#backend/local/messages/message-records.ts';
import { authorName } from '#backend/local/people/people.ts';
import { placeOf, requirePlace, sees } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';
import { snippet } from '#common/texts/chat-dialect/snippet.ts';

const POINTS = 6;
const POINT_LENGTH = 160;

/** Joins and other events name their person already. */
const isWritten = ({ kind }: { kind: string }) => kind === 'text' || kind === 'bot';

export const catchup: Router<'catchup'> = {
  /** No bot reads along here: the newest messages speak for themselves. */
  detailed({ channelId }, { me, tables }) {
    const place = requirePlace(tables, me, channelId);
    // Filtering comes before the cut, so removed messages, events and messages without text take
    // up none of the six points.
    const newest = tables.messages
      .in(channelId)
      .filter((message) => !message.removed_at && isWritten(message) && textOf(message))
      .slice(-POINTS);
    return {
      text: newest.length ? 'The newest messages here.' : 'Nobody has written here yet.',
      bullets: newest.map((message, index) => ({
        text: `${authorName(tables, message.author_id)}: ${snippet(textOf(message)).slice(0, POINT_LENGTH)}`,
        sources: [
          {
            id: message._id,
            channel_id: channelId,
            room: place.room,
            parent_id: place.thread?.parent_id ?? null,
            handle: `${index + 1}`,
          },
        ],
      })),
    };
  },

  source({ id }, { me, tables }) {
    const message = tables.messages.get(id);
    // Null stands for gone and hidden alike, so the answer doesn't tell a caller that a hidden
    // message exists.
    if (!message || message.removed_at || !sees(tables, me._id, message.channel_id)) return null;
    const place = placeOf(tables, message.channel_id);
    if (!place) return null;
    return {
      id,
      channel_id: message.channel_id,
      room: place.room,
      parent_id: place.thread?.parent_id ?? null,
      created_at: message.created_at,
    };
  },
};
