import type { MessagePage } from '#backend/records/message.ts';
import type { Release } from '#common/releases.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';
import type { Query } from '#realtime/query-store.ts';
import type { Outbox } from '#src/chat/sending/outbox.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';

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

  function askAfter(ms: number, row: OutboxRow) {
    const cancel = clock.after(ms, () => void ask(row));
    waits.set(row.key, cancel);
  }

  function look() {
    for (const row of outbox.answered(channelId)) {
      const age = clock.now() - (row.answeredAt ?? 0);
      if (!waits.has(row.key)) askAfter(Math.max(0, UNSEEN_MS - age), row);
    }
  }

  async function ask(row: OutboxRow) {
    // Its message may have come without a word to anybody.
    if (!outbox.answered(channelId).includes(row)) return;
    await newest.refetch();
    if (!waits.has(row.key)) return;
    const { status, data } = newest.getSnapshot();
    if (status !== 'ready') askAfter(UNSEEN_MS, row);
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
