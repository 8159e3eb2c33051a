import { createWatchers } from '#common/watchers.ts';

/** Tells a happening to everyone who listens, in the order in which they came. */
export function createSignal<Value = void>() {
  const { add, notify } = createWatchers<Value>();
  return { listen: add, emit: notify };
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
