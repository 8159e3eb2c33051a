/**
 * Where a page observer learns of every component there is and of every change it makes.
 *
 * The kernel calls what it finds in `watchers` and knows nothing of who put it there.
 */
import type {
  AnyDefinition,
  PrimitiveInstance,
} from '#weftkit/core/foundation/kernel/definition.ts';
import type { ChangeDetails, CommitDetails } from '#weftkit/core/foundation/kernel/details.ts';
import { whenKept } from '#weftkit/core/foundation/kernel/lifecycle.ts';
import type { Part } from '#weftkit/core/foundation/kernel/slot.ts';

/** The parts an instance has now, by "<slot>:<key>". */
type Parts = ReadonlyMap<string, Part>;

type Watchers = {
  /** An instance is in use, until what this gives is called. */
  add?: (instance: PrimitiveInstance, parts: Parts, definition: AnyDefinition) => () => void;
  change?: (
    id: string,
    key: string,
    value: unknown,
    details: ChangeDetails,
    previous: unknown,
  ) => void;
  commit?: (id: string, key: string, value: unknown, details: CommitDetails) => void;
};

export const watchers: Watchers = {};

// How many instances may wait before those that are gone are sought out.
const PURGE_EVERY = 1000;

/**
 * How to add what was in use before anybody watched, the oldest first. Weakly, since an instance that
 * nobody releases must still be free to go.
 */
const earlier = new Set<WeakRef<{ add(): void }>>();

export function watchWhileKept(
  instance: PrimitiveInstance,
  parts: Parts,
  definition: AnyDefinition,
) {
  whenKept(() => {
    let unwatch: (() => void) | undefined;
    let waiting: WeakRef<{ add(): void }> | undefined;
    // The instance holds its stop, and with it the way to be added.
    const stop = () => {
      if (waiting) earlier.delete(waiting);
      unwatch?.();
    };
    stop.add = () => {
      unwatch = watchers.add?.(instance, parts, definition);
    };
    if (watchers.add) {
      stop.add();
    } else {
      waiting = new WeakRef(stop);
      earlier.add(waiting);
      if (earlier.size % PURGE_EVERY === 0) purge();
    }
    return stop;
  });
}

/** Adds what was in use before `watchers` was filled. */
export function watchEarlier() {
  for (const waiting of earlier) waiting.deref()?.add();
  earlier.clear();
}

function purge() {
  for (const waiting of earlier) if (!waiting.deref()) earlier.delete(waiting);
}
