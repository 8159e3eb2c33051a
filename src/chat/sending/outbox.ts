/**
 * Plain messages that were sent and have not yet come back as stored ones.
 *
 * Nobody waits for the backend: a row shows at once, goes out in the background, one at a time in
 * each channel, and leaves when its stored message shows up.
 */

import { createWatchers } from '#common/watchers.ts';
import { type Matches, matchRows, type StoredMessage } from '#src/chat/sending/outbox-matches.ts';
import type { OutboxRow, SendPlace } from '#src/chat/sending/outbox-row.ts';
import { newClientKey } from '#src/lib/backend/client-key.ts';

export type OutboxPost = {
  channelId: string;
  text: string;
  replyTo?: string;
  key: string;
  /** When it was written, or last tried again. */
  at: number;
};

type OutboxOptions = {
  /** Answers the stored message's id. */
  post: (message: OutboxPost) => Promise<unknown>;
  explain: (error: unknown) => Pick<OutboxRow, 'problem' | 'lost'>;
  failed?: (row: OutboxRow) => void;
  /** Those that an earlier page left. */
  kept?: readonly Omit<OutboxRow, 'key'>[];
  /** Hears of every change, for rows to outlive the page. */
  keep?: (rows: readonly OutboxRow[]) => void;
  /** The keys of what takes no row, for them to outlive the page as well. */
  attempts?: Attempts;
  newKey?: () => string;
  now?: () => number;
};

export type Attempts = {
  keyOf(channelId: string, attempt: string): string | undefined;
  /** Without a key, it has succeeded. */
  note(channelId: string, attempt: string, key?: string): void;
};

type NewRow = {
  channelId: string;
  text: string;
  replyTo?: string;
  after: number;
  where?: SendPlace;
};

export type Outbox = ReturnType<typeof createOutbox>;

export function createOutbox(options: OutboxOptions) {
  const { post, explain, failed, kept = [], keep, newKey = newClientKey, now = Date.now } = options;
  const { attempts: keptAttempts } = options;
  let matches: Matches = new Map();
  let version = 0;
  let made = 0;
  let closed = false;
  const rowKey = (at: number) => `out:${at}:${++made}`;
  let rows: readonly OutboxRow[] = kept.map((row) => ({ ...row, key: rowKey(row.at) }));
  const busy = new Set<string>();
  const attempts = new Map<string, string>();
  const watchers = createWatchers();

  function setRows(next: readonly OutboxRow[]) {
    rows = next;
    version++;
    // The next account on this computer has rows of its own.
    if (!closed) keep?.(rows);
    watchers.notify();
  }

  function replace(row: OutboxRow, next?: OutboxRow) {
    setRows(rows.flatMap((each) => (each !== row ? [each] : next ? [next] : [])));
  }

  const failedRow = (key: string) => rows.find((row) => row.key === key && row.state === 'failed');
  const ofChannel = (channelId: string) => rows.filter((row) => row.channelId === channelId);

  async function send(row: OutboxRow) {
    const { channelId, text, replyTo, sendKey, at } = row;
    try {
      const id = await post({ channelId, text, replyTo, key: sendKey, at });
      replace(row, typeof id === 'string' ? { ...row, id, answeredAt: now() } : undefined);
    } catch (error) {
      const failure: OutboxRow = { ...row, state: 'failed', ...explain(error) };
      // Only the answer is missing: the message has been seen.
      const arrived = failure.lost && [...matches.values()].includes(row.key);
      replace(row, arrived ? undefined : failure);
      if (!arrived && !closed) failed?.(failure);
    }
  }

  async function run(channelId: string) {
    if (busy.has(channelId)) return;
    busy.add(channelId);
    try {
      for (;;) {
        const next = rows.find((row) => row.channelId === channelId && isGoing(row));
        if (!next) return;
        await send(next);
      }
    } finally {
      busy.delete(channelId);
    }
  }

  return {
    subscribe: watchers.add,
    version: () => version,

    add(message: NewRow): string {
      const at = now();
      const key = rowKey(at);
      if (closed) return key;
      setRows([...rows, { ...message, key, sendKey: newKey(), at, state: 'sending' }]);
      void run(message.channelId);
      return key;
    },

    /** The row goes out again after those that were written meanwhile. */
    retry(key: string) {
      const row = failedRow(key);
      if (!row) return;
      const again: OutboxRow = {
        ...row,
        at: now(),
        state: 'sending',
        problem: undefined,
        lost: false,
      };
      setRows([...rows.filter((each) => each !== row), again]);
      void run(row.channelId);
    },

    discard(key: string) {
      const row = failedRow(key);
      if (row) replace(row);
    },

    /** Rows that were sent, and whose stored message hasn't shown yet. */
    answered: (channelId: string) => ofChannel(channelId).filter(({ id }) => id !== undefined),

    /** Lets go of such a row, since its message won't show any more. */
    drop(key: string) {
      const row = rows.find((each) => each.key === key && each.id !== undefined);
      if (row) replace(row);
    },

    /** Resolves once what was written in the channel until now is out, or has failed. */
    async whenOut(channelId: string) {
      const before = new Set(ofChannel(channelId).map(({ key }) => key));
      while (rows.some((row) => before.has(row.key) && isGoing(row))) {
        await new Promise<void>((resolve) => {
          const release = watchers.add(() => {
            release();
            resolve();
          });
        });
      }
      if (closed) throw new Error('Signed out');
    },

    /**
     * Posts something that takes no row. The same attempt keeps its client key until one try of it
     * succeeds, so that a repeat after a lost answer is known as one.
     */
    async keyed<Answer>(
      channelId: string,
      attempt: string,
      post: (key: string) => Promise<Answer>,
    ): Promise<Answer> {
      const key = attempts.get(attempt) ?? keptAttempts?.keyOf(channelId, attempt) ?? newKey();
      attempts.set(attempt, key);
      keptAttempts?.note(channelId, attempt, key);
      const answer = await post(key);
      attempts.delete(attempt);
      // The next account on this computer has attempts of its own.
      if (!closed) keptAttempts?.note(channelId, attempt);
      return answer;
    },

    /** What to draw for a channel. It changes nothing, since a render may be thrown away. */
    settle(channelId: string, messages: readonly StoredMessage[], me: string | undefined) {
      const own = ofChannel(channelId);
      const found = matchRows(own, messages, me, matches).matches;
      const shown = new Set(own.length ? messages.map(({ id }) => found.get(id)) : []);
      return {
        going: own.filter(({ key }) => !shown.has(key)),
        keyOf: (messageId: string) => found.get(messageId),
      };
    },

    /** Once a render is used: keeps its matches and lets the rows go that have arrived. */
    commit(channelId: string, messages: readonly StoredMessage[], me: string | undefined) {
      const found = matchRows(ofChannel(channelId), messages, me, matches);
      matches = found.matches;
      if (!found.done.size) return;
      rows = rows.filter((row) => !found.done.has(row));
      keep?.(rows);
    },

    /** Nothing more goes out, and nothing of it shows. */
    close() {
      closed = true;
      attempts.clear();
      setRows([]);
    },
  };
}

/** Nobody knows yet whether the backend has it. */
const isGoing = ({ state, id }: OutboxRow) => state === 'sending' && id === undefined;
