import type { Release } from '#common/releases.ts';

/** Those who hear of every change of a store. */
export function createWatchers<Value = void>() {
  const watchers = new Set<{ notify(value: Value): void }>();

  return {
    size: () => watchers.size,

    add(notify: (value: Value) => void): Release {
      // A fresh entry each time, since two views may bring the same function.
      const watcher = { notify };
      watchers.add(watcher);
      return () => {
        watchers.delete(watcher);
      };
    },

    notify(value: Value) {
      for (const watcher of [...watchers]) {
        // One watcher may release another during this round.
        if (watchers.has(watcher)) watcher.notify(value);
      }
    },
  };
}
