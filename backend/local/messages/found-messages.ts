/*
 * Adds the names of channel and thread to a message record, for places that list messages from
 * many channels.
 */
import { messageRecord } from '#backend/local/messages/message-records.ts';
import type { Call } from '#backend/local/shared/backend.ts';
import { placeOf } from '#backend/local/shared/rights.ts';
import type { MessageRow } from '#backend/local/storage/rows.ts';
import type { SearchHit } from '#backend/records/found-message.ts';

/** A message that shows apart from its channel, with where it stands. */
export function searchHit({ me, tables }: Call, row: MessageRow): SearchHit {
  // Without a place both are undefined, and the spreads below add nothing. A message in a thread
  // can get both.
  const { channel, thread } = placeOf(tables, row.channel_id) ?? {};
  return {
    ...messageRecord(tables, row, me._id),
    ...(channel && { channel_name: channel.name }),
    ...(thread && {
      in_thread: { id: thread._id, parent_id: thread.parent_id, name: thread.name },
    }),
  };
}
