import { rpc } from '#src/lib/backend/link.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';

export type ScheduledSource = {
  groupId: string;
  id: string;
  replyId: string;
  occurrenceAt: number;
};

/**
 * Leads to the reply to a scheduled request, if that is still how it stands.
 *
 * `isCurrent` tells whether the person still wants it; `beforeNavigate` runs just before they go.
 */
export async function openScheduledReply(
  source: ScheduledSource,
  isCurrent: () => boolean,
  beforeNavigate: () => void,
) {
  const found = await rpc.groups.scheduleReply(source);
  if (!isCurrent()) return;
  if (!found || found.viewerId !== getPlace().me?.id) {
    throw new Error(
      'Scheduled reply changed or is unavailable. Try again from its current status.',
    );
  }
  const { room, channelId, thread, message } = found;
  beforeNavigate();
  openPlace({ room, channelId, ...(thread && { thread }), message, exact: true });
}
