import type { MessagePage } from '#backend/records/message.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';
import type { Query } from '#realtime/query-store.ts';
import type { Outbox } from '#src/chat/outbox.ts';
import type { OutboxRow } from '#src/chat/outbox-row.ts';
import type { Release } from '#src/lib/releases.ts';

const UNSEEN_MS = 5_000;

/**
 * A sent message may never show: deleted at once, or pushed out of the newest page by many others.
 * A while after the answer the page is asked for again, and the row goes if that lacks its message.
 */
export function watchUnseenRows(
  outbox: Outbox,
  channelId: string,
  newest: Query<MessagePage | null>,
  clock: Clock = systemClock,
): Release {
  const waits = new Map<string, Release>();

  function look() {
    for (const row of outbox.answered(channelId)) {
      if (waits.has(row.key)) continue;
      const age = clock.now() - (row.answeredAt ?? 0);
      waits.set(
        row.key,
        clock.after(Math.max(0, UNSEEN_MS - age), () => void ask(row)),
      );
    }
  }

  async function ask(row: OutboxRow) {
    // Its message may have come without a word to anybody.
    if (!outbox.answered(channelId).includes(row)) return;
    await newest.refetch();
    if (!waits.has(row.key)) return;
    const { status, data } = newest.getSnapshot();
    if (status !== 'ready')
      waits.set(
        row.key,
        clock.after(UNSEEN_MS, () => void ask(row)),
      );
    else if (!data?.messages.some(({ id }) => id === row.id)) outbox.drop(row.key);
  }

  look();
  const stopLooking = outbox.subscribe(look);
  return () => {
    stopLooking();
    for (const cancel of waits.values()) cancel();
    waits.clear();
  };
}
