/*
 * Wraps live.query for the length of one test, so that subscriptions to its answers can be
 * counted; those made before the call are left out.
 */
import { onTestFinished } from 'vitest';
import { live } from '#src/lib/backend/link.ts';

/** Counts who watches the backend's answers from now on. */
export function countWatchers() {
  const { query } = live;
  const watching = new Set<object>();
  const watched = (...given: unknown[]) => {
    const answer = Reflect.apply(query, live, given);
    return {
      ...answer,
      subscribe(notify: () => void) {
        // A fresh object for each subscription, so one callback subscribed twice counts as two.
        const watcher = {};
        watching.add(watcher);
        const release = answer.subscribe(notify);
        return () => {
          watching.delete(watcher);
          release();
        };
      },
    };
  };
  Object.assign(live, { query: watched });
  onTestFinished(() => {
    Object.assign(live, { query });
  });
  return () => watching.size;
}
