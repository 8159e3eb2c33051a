/*
 * Goes to a pinned message within the room that is open now, and does nothing when no room is
 * open.
 */
import type { MessageRecord } from '#backend/records/message.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';

export function jumpToPin({ channel_id, id, created_at }: MessageRecord) {
  const { openRoom: room } = getPlace();
  if (room !== undefined) {
    openPlace({ room, channelId: channel_id, message: { id, at: created_at } });
  }
}
