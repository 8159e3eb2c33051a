/** Hears a change: whether only live keys changed, whether it came with new options, and the keys. */
export type StoreListener = (
  liveOnly: boolean,
  delivered: boolean,
  changed: readonly string[],
) => void;

/**
 * The state of one instance: a record that is replaced, never edited in place.
 *
 * Written with methods on purpose: code shared by several components takes a store of the few keys
 * it knows, and each component hands it the store of all its keys.
 */
export interface PrimitiveStore<State extends object = Record<string, unknown>> {
  get(): State;
  set(patch: Partial<State>, delivered?: boolean): void;
  subscribe(listener: StoreListener): () => void;
}
