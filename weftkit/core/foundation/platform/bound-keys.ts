/**
 * State that says which parts are bound.
 *
 * Many parts bind in one go, so what they write is gathered and the store hears of it once.
 */
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import { isApple } from '#weftkit/core/foundation/platform/platform.ts';

/** What the parts of one pass have written so far. */
type Draft = Record<string, unknown>;

const gathered = new WeakMap<PrimitiveStore, ((draft: Draft) => void)[]>();

/** Keeps a key in the list that the state holds under `field`, until the release. */
export function keyWhileBound<Field extends string>(
  store: PrimitiveStore<Record<Field, readonly string[]>>,
  field: Field,
  key: string,
) {
  const keysIn = (draft: Draft) => (draft[field] ?? store.get()[field]) as readonly string[];
  let bound = true;
  let added = false;
  later(store, (draft) => {
    if (!bound) return;
    added = true;
    draft[field] = [...keysIn(draft), key];
  });

  return () => {
    if (!bound) return;
    bound = false;
    later(store, (draft) => {
      const keys = keysIn(draft);
      const index = keys.indexOf(key);
      if (added && index >= 0) draft[field] = keys.toSpliced(index, 1);
    });
  };
}

/** Keeps a flag set until the release. With `now`, both writes happen at once. */
export function flagWhileBound<Key extends string>(
  store: PrimitiveStore<Record<Key, boolean | null>>,
  key: Key,
  { now = false } = {},
) {
  const all: PrimitiveStore = store;
  const write = (flag: boolean) => {
    if (now) all.set({ [key]: flag });
    else later(store, (draft) => Object.assign(draft, { [key]: flag }));
  };
  let bound = true;
  write(true);

  return () => {
    if (bound) write(false);
    bound = false;
  };
}

/** Answers a flag that is still open with no, unless a part of the same pass answers it. */
export function settleFlag<Key extends string>(
  store: PrimitiveStore<Record<Key, boolean | null>>,
  key: Key,
) {
  later(store, (draft) => {
    if (!(key in draft) && store.get()[key] === null) draft[key] = false;
  });
}

/** Tells a component's state the platform, which its first render had to leave open. */
export function adoptPlatform(store: PrimitiveStore<{ apple: boolean }>) {
  if (store.get().apple === isApple()) return;
  later(store, (draft) => {
    draft.apple = isApple();
  });
}

function later(store: PrimitiveStore, edit: (draft: Draft) => void) {
  const waiting = gathered.get(store);
  if (waiting) {
    waiting.push(edit);
    return;
  }
  const queue = [edit];
  gathered.set(store, queue);
  afterBind(() => {
    gathered.delete(store);
    const draft: Draft = {};
    for (const run of queue) run(draft);
    store.set(draft);
  });
}
