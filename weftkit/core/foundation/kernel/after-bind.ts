/**
 * Writes that wait until the elements of one render are all bound.
 *
 * A part that binds knows little of its siblings yet, and a write for each of them would render the
 * component as often.
 */
const waiting = new Set<() => void>();

/** Runs `write` once: in a microtask, or as soon as `runBindWrites` is called. */
export function afterBind(write: () => void) {
  const once = () => {
    if (waiting.delete(once)) write();
  };
  waiting.add(once);
  queueMicrotask(once);
}

/** Gives a way to ask for a write, which many parts may do while they bind: it runs once for all. */
export function onceAfterBind(write: () => void) {
  let asked = false;
  return () => {
    if (asked) return;
    asked = true;
    afterBind(() => {
      asked = false;
      write();
    });
  };
}

export function runBindWrites() {
  for (const write of waiting) write();
}
