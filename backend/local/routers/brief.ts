/*
 * Sums up a server as Markdown, one line per channel that the caller can see, with its count of
 * messages and the latest author. A conversation outside servers, or a server without messages,
 * gets a sentence instead.
 */
import { authorName } from '#backend/local/people/people.ts';
import { requirePlace, seesChannel } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const brief: Router<'brief'> = {
  /** Counts instead of reading: there is no bot behind it. */
  command({ channelId }, { me, tables }) {
    const { room, conversation } = requirePlace(tables, me, channelId);
    if (conversation) return 'A brief tells of a server, and this chat is in none.';
    const lines = tables.channels
      .filter((channel) => channel.server_id === room && seesChannel(tables, channel, me._id))
      .flatMap(({ _id, name }) => {
        const messages = tables.messages.in(_id).filter((message) => !message.removed_at);
        const last = messages.at(-1);
        // Removed messages are filtered out by now, so a channel with nothing else drops out
        // through the empty list.
        if (!last) return [];
        const author = authorName(tables, last.author_id);
        return [`- **#${name}**: ${messages.length} messages, the newest from ${author}`];
      });
    return lines.join('\n') || 'Nobody has written here yet.';
  },
};
