import type { PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

/** A key of some component's state, for shared code that is told its name. */
export function storeKey<Value, State extends object>(
  store: PrimitiveStore<State>,
  key: keyof State & string,
) {
  const of = (state: State) => (state[key] ?? null) as Value | null;
  return {
    name: key,
    of,
    get: () => of(store.get()),
    set: (value: Value | null) => store.set({ [key]: value } as Partial<State>),
  };
}
