import type { Release } from '#src/lib/releases.ts';

/** Tells a happening to everyone who listens, in the order in which they came. */
export function createSignal<Value = void>() {
  const listeners = new Set<{ hear(value: Value): void }>();

  return {
    listen(hear: (value: Value) => void): Release {
      // A fresh entry each time, since two may bring the same function.
      const listener = { hear };
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    emit(value: Value) {
      for (const listener of [...listeners]) {
        // One listener may release another during this round.
        if (listeners.has(listener)) listener.hear(value);
      }
    },
  };
}

/** Emits a request that any listener may hold back, and tells whether one did. */
export function isHeld(emit: (request: { hold(): void }) => void): boolean {
  let held = false;
  emit({
    hold() {
      held = true;
    },
  });
  return held;
}
