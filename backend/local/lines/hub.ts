import { randomUUID } from 'node:crypto';

/** A changed record, as those who watch its group are told. What it holds now depends on who asks. */
export type Change = {
  seq: number;
  table: 'messages' | 'typing' | 'channels' | 'threads' | 'dms' | 'reads';
  /** "channel:<channel>", "user:<person>" or "room:<room>" */
  group: string;
  id: string;
};

export type News = { topics: ReadonlySet<string>; changes: readonly Change[] };

// A window that was away for longer asks for its messages anew.
const KEPT_CHANGES = 1_000;

/**
 * Tells open connections what changed.
 *
 * What happens in one turn is told together. Numbers and epoch live as long as the process: after a
 * restart nobody knows any more what was missed.
 */
export function createHub() {
  const listeners = new Set<(news: News) => void>();
  let epoch = randomUUID();
  let seq = 0;
  let kept: Change[] = [];
  let topics = new Set<string>();
  let changes: Change[] = [];
  let isDue = false;

  function tell() {
    isDue = false;
    if (!topics.size && !changes.length) return;
    const news = { topics, changes };
    topics = new Set();
    changes = [];
    for (const listener of [...listeners]) listener(news);
  }

  function soon() {
    if (isDue) return;
    isDue = true;
    queueMicrotask(tell);
  }

  return {
    /** These live topics fired: answers that name them are out of date. */
    fire(...fired: string[]) {
      soon();
      for (const topic of fired) topics.add(topic);
    },

    change(table: Change['table'], group: string, id: string) {
      soon();
      const change = { seq: ++seq, table, group, id };
      changes.push(change);
      kept.push(change);
      if (kept.length > 2 * KEPT_CHANGES) kept = kept.slice(-KEPT_CHANGES);
    },

    /** Answers how to take back, within the same turn, what is told from now on. */
    mark() {
      const held = { seq, topics: new Set(topics), changes: changes.length };
      return () => {
        topics = held.topics;
        changes = changes.slice(0, held.changes);
        kept = kept.filter((change) => change.seq <= held.seq);
        seq = held.seq;
      };
    },

    listen(listener: (news: News) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    position: () => ({ epoch, seq }),

    /** Nothing when that is too long ago to tell. */
    since(after: number): Change[] | undefined {
      if (after > seq) return;
      if (after < (kept[0]?.seq ?? seq + 1) - 1) return;
      return kept.filter((change) => change.seq > after);
    },

    /** As after a restart of the process. */
    restart() {
      epoch = randomUUID();
      seq = 0;
      kept = [];
    },
  };
}

export type Hub = ReturnType<typeof createHub>;
