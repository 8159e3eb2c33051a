import { sameValue } from '#weftkit/core/foundation/kernel/equality.ts';

/** Hears a change: whether only live keys changed, whether it came with new options, and the keys. */
type StoreListener = (liveOnly: boolean, delivered: boolean, changed: readonly string[]) => void;

/**
 * The state of one instance: a record that is replaced, never edited in place.
 *
 * Written with methods on purpose: code shared by several components takes a store of the few keys
 * it knows, and each component hands it the store of all its keys.
 */
export interface PrimitiveStore<State extends object = Record<string, unknown>> {
  get(): State;
  /** Listeners hear of it before this returns. Equal values change nothing. */
  set(patch: Partial<State>, delivered?: boolean): void;
  subscribe(listener: StoreListener): () => void;
}

/** A record whose own keys a group of listeners doesn't read. */
export type Skipped = { readonly [key: string]: unknown };

type Fanout<State> = (previous: State, next: State, changed: readonly string[]) => void;
type Follow<State> = (state: State) => Partial<State> | undefined;

/** With what only the kernel does. */
export interface KernelStore<State extends object = Record<string, unknown>>
  extends PrimitiveStore<State> {
  /** The state itself, whatever is viewed or followed. */
  held(): State;
  /** How many changes asked for a render. */
  renders(): number;
  /** Tells everybody, as if everything had changed. */
  touch(): void;
  /** Hears every change but those that touch only the keys of `skipped`. */
  subscribeSkipping(skipped: Skipped, listener: StoreListener): () => void;
  /** Runs `read` while `state` is what the store answers. */
  view<Result>(state: State, read: () => Result): Result;
  /** Lays a patch over the state on every read. */
  follow(read: Follow<State>): void;
  /** The one who tells whom a change concerns by its values. */
  setFanout(fanout: Fanout<State>): void;
}

const NONE: readonly string[] = [];

/** `live` names the keys whose changes alone need no render. */
export function createStore<State extends object>(
  initial: State,
  live: readonly string[] = NONE,
): KernelStore<State> {
  let state = initial;
  let renders = 0;
  let viewed: State | undefined;
  let fanout: Fanout<State> | undefined;
  const listeners = new Set<StoreListener>();
  const groups = new Map<Skipped, Set<StoreListener>>();
  let overlay: ReturnType<typeof createOverlay<State>> | undefined;

  const notify = (delivered: boolean, changed: readonly string[]) => {
    const liveOnly = changed.length > 0 && changed.every((key) => live.includes(key));
    if (!liveOnly) renders++;
    for (const listener of listeners) listener(liveOnly, delivered, changed);
    for (const [skipped, group] of groups) {
      if (changed.length && changed.every((key) => Object.hasOwn(skipped, key))) continue;
      for (const listener of group) listener(liveOnly, delivered, changed);
    }
  };

  const set = (patch: Partial<State>, delivered = false) => {
    const followed = delivered ? undefined : overlay?.patch(state);
    // Writing one key must not lose what is followed for the others.
    if (followed) set(without(followed, patch), true);
    const changed = changedKeys(state, patch);
    if (!changed.length) return;
    const previous = state;
    const next = { ...state, ...patch };
    state = next;
    notify(delivered, changed);
    fanout?.(previous, next, changed);
  };

  return {
    get: () => viewed ?? overlay?.over(state) ?? state,
    set,
    subscribe: (listener) => join(listeners, listener),
    held: () => state,
    renders: () => renders,
    touch: () => notify(false, NONE),
    subscribeSkipping(skipped, listener) {
      const group = groups.get(skipped) ?? new Set();
      groups.set(skipped, group);
      const leave = join(group, listener);
      return () => {
        leave();
        if (!group.size && groups.get(skipped) === group) groups.delete(skipped);
      };
    },
    view(next, read) {
      const outer = viewed;
      viewed = next;
      try {
        return read();
      } finally {
        viewed = outer;
      }
    },
    follow(read) {
      overlay = createOverlay(read);
    },
    setFanout(next) {
      fanout = next;
    },
  };
}

/** The state itself, without what is viewed or followed. */
export const heldState = <State extends object>(store: PrimitiveStore<State>) =>
  (store as KernelStore<State>).held();

/** Hears every change but those that touch only the keys of `skipped`. */
export const subscribeSkipping = (
  store: PrimitiveStore<object>,
  skipped: Skipped,
  listener: StoreListener,
) => (store as KernelStore<object>).subscribeSkipping(skipped, listener);

/** The keys that `patch` would change. */
export function changedKeys<State extends object>(state: State, patch: Partial<State>) {
  return Object.keys(patch).filter(
    (key) => !sameValue(Reflect.get(state, key), Reflect.get(patch, key)),
  );
}

/** Adds to a set even what it holds already, since two may bring the same function. */
export function join<Given extends unknown[]>(
  listeners: Set<(...given: Given) => void>,
  listener: (...given: Given) => void,
) {
  const entry = listeners.has(listener) ? (...given: Given) => listener(...given) : listener;
  listeners.add(entry);
  return () => {
    listeners.delete(entry);
  };
}

function createOverlay<State extends object>(read: Follow<State>) {
  let reading = false;
  let last: { state: State; patch: Partial<State>; result: State } | undefined;

  /** Nothing while the reader itself reads the state. */
  const patch = (state: State) => {
    if (reading) return undefined;
    reading = true;
    try {
      return read(state);
    } finally {
      reading = false;
    }
  };
  return {
    patch,
    over(state: State) {
      const laid = patch(state);
      if (!laid) return state;
      if (last?.state !== state || last.patch !== laid) {
        const result = changedKeys(state, laid).length ? { ...state, ...laid } : state;
        last = { state, patch: laid, result };
      }
      return last.result;
    },
  };
}

function without<Fields extends object>(fields: Fields, left: object) {
  return Object.fromEntries(
    Object.entries(fields).filter(([name]) => !Object.hasOwn(left, name)),
  ) as Partial<Fields>;
}
