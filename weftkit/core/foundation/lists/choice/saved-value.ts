/**
 * Puts back what a form saved of a list: the keys of the chosen options.
 *
 * The options may come later than the form. Until then a value is only its key, and each one is filled
 * in as its option arrives.
 */
import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';
import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';
import type { ListboxEngine } from '#weftkit/core/foundation/lists/engine/listbox-types.ts';

/** Places in the value to the keys that stand there. */
type Waiting = ReadonlyMap<number, string>;

export function createSavedValue(
  store: PrimitiveStore<{ value: unknown; multiple: boolean }>,
  listbox: ListboxEngine,
) {
  let restoring: { readonly value: unknown; readonly waiting: Waiting } | undefined;
  let leave: (() => void) | undefined;
  let writing = false;
  let filling = false;

  const shape = (values: readonly unknown[]) =>
    store.get().multiple ? values : (values[0] ?? null);

  function stop() {
    leave?.();
    leave = undefined;
    restoring = undefined;
  }

  /** The values of the options that are known; the others keep waiting. */
  function resolve(values: readonly unknown[], waiting: Waiting) {
    const rest = new Map(waiting);
    const resolved = values.map((value, place) => {
      const entry = listbox.find(waiting.get(place) ?? null);
      if (!entry) return value;
      rest.delete(place);
      return entry.value;
    });
    return { value: shape(resolved), waiting: rest };
  }

  function fill() {
    if (!restoring) return;
    const { value } = store.get();
    if (!sameValue(value, restoring.value)) {
      stop();
      return;
    }
    const next = resolve(Array.isArray(value) ? value : [value], restoring.waiting);
    if (next.waiting.size === restoring.waiting.size) return;
    if (next.waiting.size) restoring = next;
    else stop();
    filling = true;
    try {
      store.set({ value: next.value });
    } finally {
      filling = false;
    }
  }

  return {
    stop,
    /** Whoever changes the value calls this, also when a restore makes them. */
    stopRestoring() {
      if (!writing) stop();
    },
    isFilling: () => filling,
    /** Which places of the current value hold only a key. */
    waiting: () =>
      restoring && sameValue(store.get().value, restoring.value) ? restoring.waiting : undefined,

    /** `write` changes the value as the component does it. */
    restore(saved: string, write: (value: unknown) => void) {
      stop();
      const all = readKeys(saved);
      const keys = store.get().multiple ? all : all.slice(0, 1);
      const mine = resolve(keys, new Map(keys.entries()));
      if (mine.waiting.size) restoring = mine;
      writing = true;
      try {
        write(mine.value);
      } finally {
        writing = false;
      }
      if (restoring !== mine) return;
      if (sameValue(store.get().value, mine.value)) leave = store.subscribe(fill);
      else stop();
    },
  };
}

function readKeys(saved: string): string[] {
  try {
    const keys: unknown = JSON.parse(saved);
    return Array.isArray(keys) ? keys.map(String) : [];
  } catch {
    // Another version of the page may have saved something else.
    return [];
  }
}
