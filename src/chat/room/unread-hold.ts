/**
 * A channel that the person marked unread while looking at it. It isn't marked read at once again:
 * only when it was read elsewhere, or after the room has shown another channel.
 */
export type UnreadHold = {
  channelId: string;
  /** Before, what the page knows may still tell of an earlier state: unread, then read. */
  marked: boolean;
  /** The page has heard that it is unread. */
  seen: boolean;
};

export function nextHold(
  hold: UnreadHold | undefined,
  channelId: string | undefined,
  unread: boolean,
): UnreadHold | undefined {
  if (!hold || hold.channelId !== channelId) return;
  if (!hold.marked) return hold;
  if (unread) return hold.seen ? hold : { ...hold, seen: true };
  return hold.seen ? undefined : hold;
}
