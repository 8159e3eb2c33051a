import type Anthropic from '@anthropic-ai/sdk';
import type { Asked } from '#backend/local/replies/asked.ts';

const MOST_ANSWERS = 50;
const MOST_CALLS = 200;
/** Without the time that it waits for people. */
const MOST_MS = 30 * 60_000;
/** As tokens read anew: some dollars with the dearest model. */
const MOST_SPENT = 1_000_000;

export type Limits = ReturnType<typeof createLimits>;

/**
 * What one request may take. Anything that a bot reads may talk its model into going on and on, on the key
 * of somebody who asked for little.
 */
export function createLimits({ backend, replyId }: Asked) {
  let answers = 0;
  let calls = 0;
  let spent = 0;

  function worked(): number {
    const turn = backend.tables.turns.get(replyId);
    return turn ? (turn.waits_since ?? backend.now()) - turn.began_at - turn.waited : 0;
  }

  /** What it has had enough of, in words for people; nothing while it may go on. */
  function reached(): string | undefined {
    if (answers >= MOST_ANSWERS || calls >= MOST_CALLS) return 'That took many steps';
    if (worked() >= MOST_MS) return 'That took half an hour';
    return spent >= MOST_SPENT ? 'That has cost a lot' : undefined;
  }

  return {
    reached,

    countAnswer({ usage }: Anthropic.Message) {
      answers++;
      // By what the service takes for each kind.
      spent += usage.input_tokens + usage.output_tokens * 5;
      spent += (usage.cache_creation_input_tokens ?? 0) * 1.25;
      spent += (usage.cache_read_input_tokens ?? 0) / 10;
    },

    /** Whether one more tool may be used, which then counts. */
    takeCall(): boolean {
      if (reached()) return false;
      calls++;
      return true;
    },
  };
}
