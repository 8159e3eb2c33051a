/*
 * Lists, sets and takes away the pins of a channel. Both changes go through `setPinned`, which
 * checks the right, stores the mark and tells listeners. Pinning then also posts a line in the
 * channel, unpinning doesn't.
 */
import { messageRecord } from '#backend/local/messages/message-records.ts';
import { change, post } from '#backend/local/messages/posting.ts';
import { requireWritable } from '#backend/local/messages/writing.ts';
import { authorName } from '#backend/local/people/people.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { forbidden } from '#backend/local/shared/refusal.ts';
import { mayPin, requireMessage, requirePlace } from '#backend/local/shared/rights.ts';
import type { Router } from '#backend/local/shared/router.ts';

export const pins: Router<'pins'> = {
  /** The newest first. */
  list({ channelId }, { me, tables }) {
    requirePlace(tables, me, channelId);
    // A removed message can still carry its mark, so both are checked. The order is that of the
    // messages, not of when they were pinned.
    const pinned = tables.messages.in(channelId).filter((row) => row.pinned && !row.removed_at);
    return {
      messages: pinned.toReversed().map((row) => messageRecord(tables, row, me._id)),
      canPin: mayPin(tables, me, channelId),
    };
  },

  pin({ id }, call) {
    // Pinning what is already pinned stops here, so no second line is posted.
    if (!setPinned(call, id, true)) return;
    const { me, tables } = call;
    const message = requireMessage(tables, me, id);
    // It leaves a line there, also with somebody who has blocked them.
    requireWritable(call, message.channel_id);
    post(call, {
      channel_id: message.channel_id,
      author_id: me._id,
      kind: 'pinned',
      data: { by: authorName(tables, me._id), message_id: id, at: message.created_at },
    });
  },

  unpin({ id }, call) {
    setPinned(call, id, false);
  },
};

/** Whether that changed anything. */
function setPinned(call: Call, id: string, pinned: boolean): boolean {
  const { me, tables, hub } = call;
  const message = requireMessage(tables, me, id);
  // Comes before the comparison, so without the right one is refused even where nothing would
  // change.
  if (!mayPin(tables, me, message.channel_id)) throw forbidden();
  if (message.pinned === pinned) return false;
  change(call, id, { pinned });
  // Fired after the change, so whoever reads again on hearing it finds the new state.
  hub.fire(`pins:channel:${message.channel_id}`);
  return true;
}
