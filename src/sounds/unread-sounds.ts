/** Which sound a new message makes, if any. */
import type { UnreadSummary } from '#backend/records/unread.ts';
import { mentions } from '#common/texts/mentions.ts';

/** When the newest message was written that was heard in each room. Nothing before the first answer. */
export type Heard = ReadonlyMap<string, number> | undefined;

type Listener = { openRoom: string | undefined; myName: string };

/** What is said to somebody in a place that isn't open makes a sound once. */
export function listen(
  heard: Heard,
  unread: Pick<UnreadSummary, 'rooms' | 'mentions' | 'latest'>,
  { openRoom, myName }: Listener,
): { heard: Heard; cue?: 'mention' | 'message' } {
  const now = new Map<string, number>();
  let cue: 'mention' | 'message' | undefined;
  for (const room of unread.rooms) {
    const latest = unread.latest[room];
    if (!latest || !unread.mentions.includes(room)) continue;
    const before = heard?.get(room) ?? 0;
    now.set(room, Math.max(before, latest.at));
    if (!heard || latest.at <= before || room === openRoom) continue;
    if (mentions(myName, latest.text)) cue = 'mention';
    cue ??= 'message';
  }
  return { heard: now, cue };
}
