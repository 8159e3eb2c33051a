/**
 * What is on its way out of one person's chats, in all rooms.
 *
 * It belongs to the signed-in person rather than to a screen: messages go out, and their failures
 * are told, whatever shows meanwhile.
 */

import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import { type Clock, systemClock, wait } from '#realtime/clock.ts';
import type { Input } from '#realtime/procedure-types.ts';
import {
  keepAttempts,
  keepRows,
  keptRows,
  type UnsentPlaces,
} from '#src/chat/sending/kept-rows.ts';
import { createOutbox } from '#src/chat/sending/outbox.ts';
import type { OutboxRow } from '#src/chat/sending/outbox-row.ts';
import { noAnswer, sayError } from '#src/lib/backend/failures.ts';

/** So long after it was written, a message without an answer is tried again by itself. */
const FRESH_MS = 15_000;
const TRY_AGAIN_MS = 500;

/** The desktop writes things down in no time. Should it hang, messages go out all the same. */
const KEPT_MS = 2_000;

type SendOptions = {
  send: (message: Input<'messages.send'>) => Promise<string>;
  /** Resolves once no change of the account is under way. */
  settled: () => Promise<void>;
  /** Tells of a message that failed where nobody saw it. */
  tellFailure: (row: OutboxRow) => void;
  /** Where messages that nobody knows to be stored outlive the page. */
  drafts: UnsentPlaces;
  clock?: Clock;
};

export type PendingSends = ReturnType<typeof createPendingSends>;

export function createPendingSends(options: SendOptions) {
  const { send, settled, tellFailure, drafts, clock = systemClock } = options;
  const watchers = createWatchers();
  const views = new Map<string, number>();
  let counts: ReadonlyMap<string, number> = new Map();
  let current = true;

  async function post({
    at = clock.now(),
    ...message
  }: Input<'messages.send'> & { at?: number }): Promise<string> {
    await settled();
    // The words have left their draft by now. Were that lost, they would be sent again as another message.
    await Promise.race([drafts.kept(), wait(clock, KEPT_MS)]);
    for (;;) {
      // Another account's token may be in place before anybody here knows of it.
      await settled();
      if (!current) throw new Error('Signed out');
      try {
        return await send(message);
      } catch (error) {
        // Without a key, it might be stored twice.
        const isOver = !message.key || clock.now() - at >= FRESH_MS;
        if (isOver || !noAnswer(error)) throw error;
        await wait(clock, TRY_AGAIN_MS);
      }
    }
  }

  const outbox = createOutbox({
    post,
    now: clock.now,
    kept: keptRows(drafts),
    keep: (rows) => keepRows(drafts, rows),
    attempts: keepAttempts(drafts, clock),
    explain: (error) =>
      noAnswer(error)
        ? { problem: 'Check your connection.', lost: true }
        : { problem: sayError(error, ''), lost: false },
    failed: (row) => {
      if (!views.get(row.channelId)) tellFailure(row);
    },
  });

  return {
    outbox,

    /** Sends a message that takes no row. */
    post,

    subscribe: watchers.add,

    /** How many sends of each channel are under way beside the queue. */
    counts: () => counts,

    change(channelId: string, delta: 1 | -1) {
      counts = new Map(counts).set(channelId, (counts.get(channelId) ?? 0) + delta);
      watchers.notify();
    },

    /** A room shows the channel: a failure there is on screen and needs no notice. */
    viewing(channelId: string): Release {
      const add = (delta: number) => views.set(channelId, (views.get(channelId) ?? 0) + delta);
      let showing = true;
      add(1);
      return () => {
        if (showing) add(-1);
        showing = false;
      };
    },

    /** False once the person has signed out: an answer that comes then is nobody's. */
    isCurrent: () => current,

    close() {
      current = false;
      outbox.close();
    },
  };
}
