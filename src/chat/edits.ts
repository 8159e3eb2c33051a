import { createWatchers } from '#common/watchers.ts';
import { type Clock, systemClock } from '#realtime/clock.ts';

/**
 * Names and topics that the person just saved, laid over the backend's.
 *
 * The backend's lists can be a moment behind its answer: a saved value covers them a little longer,
 * or the old one would flash up.
 */
const SETTLE_MS = 5_000;

export type Edit = { name?: string; topic?: string };

export function createEdits(clock: Clock = systemClock) {
  const entries = new Map<string, { edit: Edit; turn: number }>();
  const watchers = createWatchers();
  let turns = 0;
  let version = 0;

  function notify() {
    version++;
    watchers.notify();
  }

  /** Takes an edit back, unless a newer save has taken the entry over. */
  function remove(id: string, turn: number) {
    if (entries.get(id)?.turn !== turn) return;
    entries.delete(id);
    notify();
  }

  return {
    subscribe: watchers.add,
    version: () => version,

    /** What covers the backend's values of a channel or a conversation. */
    of: (id: string): Edit | undefined => entries.get(id)?.edit,

    /** Shows the edit while `call` saves it; a failure takes it back and reaches the caller. */
    async save<Answer>(id: string, edit: Edit, call: () => Promise<Answer>): Promise<Answer> {
      const turn = ++turns;
      entries.set(id, { edit: { ...entries.get(id)?.edit, ...edit }, turn });
      notify();
      try {
        const answer = await call();
        clock.after(SETTLE_MS, () => remove(id, turn));
        return answer;
      } catch (error) {
        remove(id, turn);
        throw error;
      }
    },
  };
}

/** The page's own. */
export const edits = createEdits();
