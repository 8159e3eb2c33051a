/** State keys that follow from others, or from the options, and never lag behind them. */
import type { KernelStore, PrimitiveStore } from '#weftkit/core/foundation/kernel/store.ts';

type Store<State extends object> = { readonly store: PrimitiveStore<State> };

/** Adds to what new options bring. `arrives` tells whether they bring anything by themselves. */
type Derivation = (patch: object, arrives: boolean, state: object, options: object) => object;

const derivations = new WeakMap<object, Derivation[]>();

/** When options reach the state, `derive` may add values for `keys` to what they bring. */
export function deriveFromOptions<State extends object, Options, Key extends keyof State & string>(
  context: Store<State> & { options(): Options },
  keys: readonly Key[],
  derive: (
    patch: Partial<State>,
    state: State,
    options: Options,
  ) => Partial<Pick<State, Key>> | undefined,
) {
  register<State, Options>(context.store, (patch, _arrives, state, options) => {
    const derived = derive(patch, state, options);
    return derived ? { ...patch, ...pick(derived, keys) } : patch;
  });
}

/**
 * After every change, `derive` may write `keys`. With `live` false, changes of live keys alone don't
 * count.
 */
export function deriveState<State extends object, Key extends keyof State & string>(
  { store }: Store<State>,
  keys: readonly Key[],
  derive: (state: State) => Partial<Pick<State, Key>> | undefined,
  { live = true } = {},
) {
  store.subscribe((liveOnly) => {
    const derived = liveOnly && !live ? undefined : derive(store.get());
    if (derived) store.set(derived as Partial<State>);
  });
  // New options bring the derived keys along, so that nobody sees the one without the other.
  register<State, object>(store, (patch, arrives, state) => {
    if (!arrives) return patch;
    const future = { ...state, ...patch };
    const derived = (store as KernelStore<State>).view(future, () => derive(future));
    return { ...patch, ...pick(future, keys), ...derived };
  });
}

/** What options bring to the state, with everything derived from it; nothing if that is nothing. */
export function withDerived<State extends object>(
  store: PrimitiveStore<State>,
  options: object,
  synced: Partial<State> | undefined,
  state: State,
): Partial<State> | undefined {
  const known = derivations.get(store);
  if (!known) return synced;
  let patch: object = synced ?? {};
  for (const derivation of known) patch = derivation(patch, synced !== undefined, state, options);
  return synced || Object.keys(patch).length ? patch : undefined;
}

function register<State extends object, Options>(
  store: PrimitiveStore<State>,
  derivation: (patch: Partial<State>, arrives: boolean, state: State, options: Options) => object,
) {
  const known = derivations.get(store) ?? [];
  known.push(derivation as Derivation);
  derivations.set(store, known);
}

function pick(fields: object, names: readonly string[]) {
  return Object.fromEntries(
    names.filter((name) => name in fields).map((name) => [name, Reflect.get(fields, name)]),
  );
}
