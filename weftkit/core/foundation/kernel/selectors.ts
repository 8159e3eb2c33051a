/**
 * Who hears which change: in a list of hundreds, only the items whose value entered or left the state.
 */
import { isRecord } from '#weftkit/core/foundation/kernel/equality.ts';
import type { Selects } from '#weftkit/core/foundation/kernel/slot.ts';
import {
  join,
  type KernelStore,
  type PrimitiveStore,
} from '#weftkit/core/foundation/kernel/store.ts';

type Listeners = Set<() => void>;

/** State key to the text of a value to those who wait for it. */
const selectors = new WeakMap<object, Map<string, Map<string, Listeners>>>();

/** Hears whenever `value` enters or leaves the state's `key`. */
export function select<State extends object>(
  store: PrimitiveStore<State>,
  key: keyof State & string,
  value: unknown,
  listener: () => void,
) {
  const byKey = selectorsOf(store);
  const byValue = byKey.get(key) ?? new Map<string, Listeners>();
  byKey.set(key, byValue);
  const text = String(value);
  const listeners = byValue.get(text) ?? new Set();
  byValue.set(text, listeners);
  const leave = join(listeners, listener);
  return () => {
    leave();
    if (!listeners.size && byValue.get(text) === listeners) byValue.delete(text);
  };
}

/** The values that concern a part, for each state key that names some. */
export function selectedValues<State, View>(selects: Selects<State, View>, part: View) {
  const selected: [string, readonly unknown[]][] = [];
  for (const [key, read] of readsOf<View>(selects)) {
    const values = typeof read === 'function' ? read(part) : read;
    if (values.length) selected.push([key, values]);
  }
  return selected;
}

type Read<View> = readonly unknown[] | ((part: View) => readonly unknown[]);

const knownReads = new WeakMap<object, [string, Read<never>][]>();

/** A slot's table without the keys that it names only as never read: lists ask for each of their items. */
function readsOf<View>(selects: object) {
  let reads = knownReads.get(selects);
  if (!reads) {
    reads = Object.entries<Read<never>>({ ...selects }).filter(
      ([, read]) => typeof read === 'function' || read?.length,
    );
    knownReads.set(selects, reads);
  }
  return reads as [string, Read<View>][];
}

function selectorsOf(store: PrimitiveStore<object>) {
  let byKey = selectors.get(store);
  if (byKey) return byKey;
  byKey = new Map();
  selectors.set(store, byKey);
  const known = byKey;
  (store as KernelStore<object>).setFanout((previous, next, changed) => {
    for (const key of changed) {
      const byValue = known.get(key);
      if (!byValue?.size) continue;
      for (const value of movedValues(Reflect.get(previous, key), Reflect.get(next, key))) {
        for (const listener of byValue.get(String(value)) ?? []) listener();
      }
    }
  });
  return byKey;
}

/** What entered or left: names of a record, elements of a list, or the whole values. */
function movedValues(previous: unknown, next: unknown): readonly unknown[] {
  const before = previous ?? emptyOf(next);
  const after = next ?? emptyOf(previous);
  if (Array.isArray(before) && Array.isArray(after)) return movedItems(before, after);
  if (isRecord(before) && isRecord(after)) {
    const left = Object.keys(before).filter(
      (name) => !Object.hasOwn(after, name) || !Object.is(before[name], after[name]),
    );
    return left.concat(Object.keys(after).filter((name) => !Object.hasOwn(before, name)));
  }
  return [previous, next];
}

/** A missing list or record counts as an empty one. */
function emptyOf(other: unknown) {
  if (Array.isArray(other)) return [];
  return isRecord(other) ? {} : undefined;
}

/** Lists mostly change in one place, so what they share at both ends didn't move. */
function movedItems(before: readonly unknown[], after: readonly unknown[]) {
  let head = 0;
  while (head < before.length && head < after.length && Object.is(before[head], after[head]))
    head++;
  let tail = 0;
  const shorter = Math.min(before.length, after.length) - head;
  while (tail < shorter && Object.is(before.at(-1 - tail), after.at(-1 - tail))) tail++;
  return [...before.slice(head, before.length - tail), ...after.slice(head, after.length - tail)];
}
