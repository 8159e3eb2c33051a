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

export function runBindWrites() {
  for (const write of waiting) write();
}
